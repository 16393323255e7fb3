import { cityLabels, map as mapModule, store, utils, type StormRecord } from '@kovraCore';
import { LayerGroup, Marker } from '@tessera';
import { StormModel, stormPointLatLng, type TrackLabel } from '../../shared/hazards/storm-model/index';
import { renderStormLabels } from './renderStormLabels';
import { makeMainStormIcon, trackPointIcon } from './stormIcons';

const { map } = mapModule;

/** Up to this zoom a track has no room for icons and labels. */
const overviewZoom = 4;
/** The map has no weather for points that are older. */
const recentMs = 5 * utils.tsMinute;

/** A marker that answers Enter and the space bar as it does a click. */
function onActivate(marker: Marker, callback: () => void): Marker {
  return marker.on('click', callback).on('keydown', ({ originalEvent }) => {
    if (['Enter', ' '].includes((originalEvent as KeyboardEvent).key)) callback();
  });
}

function createTrackMarker({ rec, type, value }: TrackLabel): Marker {
  const isRecent = rec.ts > Date.now() - recentMs;
  const options = { icon: trackPointIcon(rec, type), interactive: isRecent, keyboard: isRecent };
  const marker = new Marker(stormPointLatLng(rec), { ...options, title: value.split('\n')[0] });
  const showTime = () => void store.set('timestamp', rec.ts, { UIident: 'map' });
  return isRecent ? onActivate(marker, showTime) : marker;
}

/** One storm on the flat map. The map itself moves each marker to the copy of the world that is in view. */
export class StormMapView extends StormModel {
  private readonly mainMarker: Marker;
  private readonly markersLayer = new LayerGroup().addTo(map);
  private readonly tooltipLayer = new LayerGroup().addTo(map);

  constructor(storm: StormRecord, ts: number, onClick: () => void) {
    super(storm);
    this.updateTime(ts);
    const point = this.interpolatedRecord;
    const options = { icon: makeMainStormIcon(point), title: storm.title };
    this.mainMarker = onActivate(new Marker(stormPointLatLng(point), options), onClick).addTo(map);
    this.renderPlaceholder();
  }

  /** As the selected storm; null keeps the model. */
  render(model: string | null): void {
    this.updateModel(model ?? this.model);
    this.mainMarker.unbindTooltip();
    this.moveMainMarker();
    this.markersLayer.clearLayers();
    this.followZoom();
  }

  /** Icon and name only. */
  renderPlaceholder(): void {
    this.markersLayer.clearLayers();
    this.hideTooltips();
    cityLabels.cityLabels?.arrange();
    this.mainMarker.bindTooltip(utils.sanitizeHTML(this.getName()), {
      permanent: true,
      direction: 'right',
      offset: [16, 0],
      opacity: 1,
      className: 'storm-name',
    });
  }

  updateTimestamp(ts: number): void {
    const before = this.interpolatedRecord;
    this.updateTime(ts);
    if (this.interpolatedRecord !== before) this.moveMainMarker();
  }

  followZoom(): void {
    if (map.getZoom() <= overviewZoom) this.markersLayer.clearLayers();
    else if (!this.markersLayer.getLayers().length) {
      for (const label of this.getTooltips()) this.markersLayer.addLayer(createTrackMarker(label));
    }
    this.renderTooltips();
  }

  renderTooltips(): void {
    this.hideTooltips();
    if (map.getZoom() > overviewZoom) renderStormLabels(this, this.tooltipLayer);
    cityLabels.cityLabels?.arrange();
  }

  hideTooltips(): void {
    this.tooltipLayer.clearLayers();
  }

  remove(): void {
    for (const layer of [this.mainMarker, this.markersLayer, this.tooltipLayer]) layer.remove();
  }

  private moveMainMarker() {
    this.mainMarker.setLatLng(stormPointLatLng(this.interpolatedRecord));
  }
}
