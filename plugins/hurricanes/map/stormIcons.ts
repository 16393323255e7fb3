/*
 * Makes the icons for storms and for the points of their tracks. A storm's main icon is made anew
 * for each call, while track points that look alike share one icon from a map that lives as long
 * as the module.
 */
import type { StormTrackPoint } from '@kovraCore';
import { DivIcon } from '@tessera';
import {
  stormCategoryOfSpeed,
  stormIconSize,
  stormIconUrl,
  stormStyles,
  type TrackLabelKind,
} from '../../shared/hazards/storm-model/index';
import { glyphs } from '../../shared/ui/glyph/index';

/**
 * Latitude 0 gives 'sh'.
 */
const hemisphereOf = ({ lat }: StormTrackPoint) => (lat > 0 ? 'nh' : 'sh');

/** Turns as the storm does. */
export const makeMainStormIcon = (point: StormTrackPoint): DivIcon =>
  new DivIcon({
    className: `storm-icon storm-icon--${hemisphereOf(point)} tessera-gliding`,
    html: `<span data-icon="${glyphs.cyclone}" style="color: ${stormStyles.symbolColor}"></span>`,
    iconSize: [32, 32],
  });

/**
 * Keyed by the image's URL alone. Class and size follow from kind and category, so points that
 * differ in these need different URLs, or they would get each other's icon.
 */
const trackIcons = new Map<string, DivIcon>();

export function trackPointIcon(point: StormTrackPoint, kind: TrackLabelKind): DivIcon {
  const category = stormCategoryOfSpeed(point.speed);
  const url = stormIconUrl(hemisphereOf(point), kind, category);
  const size = stormIconSize(category);
  const icon =
    trackIcons.get(url) ??
    new DivIcon({
      className: `storm-point storm-point--${kind}`,
      html: `<img src="${url}" alt="">`,
      iconSize: [size, size],
    });
  trackIcons.set(url, icon);
  return icon;
}
