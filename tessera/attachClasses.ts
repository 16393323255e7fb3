import './layers.css';
import { FacadeLayer } from './base/FacadeLayer';
import { Popup } from './overlays/Popup';
import { Tooltip } from './overlays/Tooltip';
import { TesseraMap } from './map/TesseraMap';
import { CanvasRenderer } from './vectors/CanvasRenderer';
import { SVGRenderer } from './vectors/SVGRenderer';

// These are layers themselves, so layers and the map can't import them.
Object.assign(FacadeLayer, { Popup, Tooltip });
Object.assign(TesseraMap, { Popup, Tooltip, SVGRenderer, CanvasRenderer });
