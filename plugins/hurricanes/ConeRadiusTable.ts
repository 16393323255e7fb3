/** How far in km a storm may lie from its forecast, by whole hours ahead. */
export class ConeRadiusTable {
  private readonly hours = [0];
  /** What each hour beyond the table adds. */
  private linearIncrement = 0;

  /** Takes radii by hours; at least one of them lies beyond hour 0. */
  constructor(defaultCircles: Readonly<Record<string, number>>) {
    const circles = Object.entries(defaultCircles)
      .map(([hour, radius]) => [parseInt(hour, 10), radius] as const)
      .sort(([a], [b]) => a - b);
    let [fromHour, fromRadius] = [0, 0];
    for (const [toHour, toRadius] of circles.filter(([hour]) => hour > 0)) {
      this.linearIncrement = (toRadius - fromRadius) / (toHour - fromHour);
      for (let hour = fromHour + 1; hour < toHour; hour++) {
        const radius = Math.round(fromRadius + (hour - fromHour) * this.linearIncrement);
        // Up to the first given hour the cone widens steeply.
        this.hours[hour] = fromHour ? radius : radius * (2 - hour / toHour);
      }
      this.hours[toHour] = toRadius;
      [fromHour, fromRadius] = [toHour, toRadius];
    }
  }

  get(hour: number): number {
    const last = this.hours.length - 1;
    return this.hours[Math.max(hour, 0)] ?? this.hours[last]! + (hour - last) * this.linearIncrement;
  }
}
