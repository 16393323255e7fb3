import { broadcast, store, type PromoControls } from '@kovraCore';
import './cleanPicture.css';

export type PromoSwitch = Exclude<keyof PromoControls, 'globeRotationSpeed'>;

const framesPerSecond = 60;

/** The class that the page's body has while a field is off. */
const hidingClasses = {
  showLabels: 'debug-hide-labels',
  showHtLabels: 'debug-hide-ht-labels',
  showCityLabels: 'promo-hide-city-labels',
  showCountryLabels: 'promo-hide-country-labels',
  showGeographyLabels: 'promo-hide-geography-labels',
  showCapitalCityLabels: 'promo-hide-city-1-labels',
  showBigCityLabels: 'promo-hide-city-2-labels',
  showTownLabels: 'promo-hide-city-3-labels',
  showVillageLabels: 'promo-hide-city-4-labels',
} satisfies Partial<Record<PromoSwitch, string>>;

export function changeControls(change: Partial<PromoControls>): void {
  store.set('promoControls', { ...store.get('promoControls'), ...change });
}

export function hideLabels(controls: PromoControls): void {
  for (const [field, className] of Object.entries(hidingClasses)) {
    document.body.classList.toggle(className, !controls[field as PromoSwitch]);
  }
}

/** Turns seconds a turn into radians a frame, and back; 0 is standing still in both. */
export const convertRotation = (value: number): number =>
  value > 0 ? (2 * Math.PI) / (value * framesPerSecond) : 0;

let isFollowing = false;
let isGuiHidden = false;

function applyHideGui(): void {
  const { hideGui } = store.get('promoControls');
  if (hideGui === isGuiHidden) return;
  isGuiHidden = hideGui;
  if (hideGui) broadcast.emit('back2home');
  document.body.classList.toggle('promo-hide-gui', hideGui);
}

function restoreGui(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || !isGuiHidden) return;
  event.stopImmediatePropagation();
  event.preventDefault();
  changeControls({ hideGui: false });
}

/** For the rest of the run: hiding the interface closes the console, and Escape must still bring it back. */
export function followHideGui(): void {
  if (isFollowing) return;
  isFollowing = true;
  store.on('promoControls', applyHideGui);
  applyHideGui();
  window.addEventListener('keydown', restoreGui, { capture: true });
}
