import { findMiddle, measureSpread, type Point } from "../../ui/images/photoText/layerPlacement";

/** The zoom of a photo: its scale, and the distance of its centre from the window's centre in pixels. */
export interface Zoom {
  scale: number;
  x: number;
  y: number;
}

export const WHOLE_PHOTO: Zoom = { scale: 1, x: 0, y: 0 };

const MAX_SCALE = 4;
/** Below this scale the photo counts as not zoomed, because fingers never return exactly to its original size. */
const LEAST_SCALE = 1.02;

export const isZoomed = ({ scale }: Zoom) => scale > LEAST_SCALE;

/** Limits the zoom, so that a part of the photo always stays visible. The longer side of the window decides. */
export function limitZoom({ scale, x, y }: Zoom, longerSide: number): Zoom {
  const limited = Math.min(MAX_SCALE, scale);
  if (limited <= LEAST_SCALE) return WHOLE_PHOTO;
  const reach = longerSide * (limited - 1) * 0.55;
  const limitOffset = (offset: number) => Math.min(reach, Math.max(-reach, offset));
  return { scale: limited, x: limitOffset(x), y: limitOffset(y) };
}

/** Returns the zoom after the fingers have moved. Two fingers scale and move the photo, a single one only moves it. */
export function followFingers(zoom: Zoom, from: readonly Point[], to: readonly Point[]): Zoom {
  const [middle, target] = [findMiddle(from), findMiddle(to)];
  if (!middle || !target) return zoom;
  const [before, now] = [measureSpread(from).length, measureSpread(to).length];
  const scale = before > 0 && now > 0 ? (zoom.scale * now) / before : zoom.scale;
  return { scale, x: zoom.x + target.x - middle.x, y: zoom.y + target.y - middle.y };
}

/** The limits for a horizontal swipe to another photo. */
interface TurnLimits {
  leastPx: number;
  /** The least ratio between the horizontal and the vertical distance. */
  slant: number;
}

/**
 * Returns 1 for the next photo, which comes from the right, -1 for the previous one, and 0 if the movement isn't a
 * swipe.
 */
export function readTurn({ x, y }: Point, { leastPx, slant }: TurnLimits): -1 | 0 | 1 {
  if (Math.abs(x) <= leastPx || Math.abs(x) <= slant * Math.abs(y)) return 0;
  return x < 0 ? 1 : -1;
}

/** Returns whether two fingers have moved apart far enough to enlarge a small photo. */
export function isSpread(startPx: number, nowPx: number): boolean {
  return nowPx > Math.max(startPx + 28, startPx * 1.1);
}
