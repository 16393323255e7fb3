interface LayerBucket {
  bucketID: number;
  /** In drawing order, never empty. */
  layerIDs: string[];
}

/** Above every bucket that an app numbers itself. */
const topBucket = 2_000_000_000;

/** Which engine layer stands in which numbered bucket; higher buckets are drawn later, that is on top. */
export class LayerOrdering {
  _buckets: LayerBucket[] = [];

  /** Puts the layer on top of its bucket and gives the layer that it must be drawn before, if any. */
  addLayerAndGetBeforeId(layerId: string, bucketNumber?: number | null): string | undefined {
    const bucketID = bucketNumber ?? topBucket;
    let index = this._buckets.findIndex((bucket) => bucket.bucketID >= bucketID);
    if (index < 0) index = this._buckets.length;
    if (this._buckets[index]?.bucketID !== bucketID) {
      this._buckets.splice(index, 0, { bucketID, layerIDs: [] });
    }
    this._buckets[index]?.layerIDs.push(layerId);
    return this._buckets[index + 1]?.layerIDs[0];
  }

  removeLayer(layerId: string): void {
    const index = this._buckets.findIndex((bucket) => bucket.layerIDs.includes(layerId));
    const layerIDs = this._buckets[index]?.layerIDs;
    if (!layerIDs) return;
    layerIDs.splice(layerIDs.indexOf(layerId), 1);
    if (!layerIDs.length) this._buckets.splice(index, 1);
  }

  has(layerId: string): boolean {
    return this._buckets.some((bucket) => bucket.layerIDs.includes(layerId));
  }

  _stringifyState(): string {
    return this._buckets.map(({ bucketID, layerIDs }) => `${bucketID}: ${layerIDs.join(', ')}\n`).join('');
  }
}
