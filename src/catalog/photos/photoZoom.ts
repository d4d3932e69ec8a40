import { findMiddle, measureSpread, type Point } from "../../ui/images/photoText/layerPlacement";

/** A photo that somebody looks at closely: how much larger it is, and how far its middle is from the window's, in pixels. */
export interface Zoom {
  scale: number;
  x: number;
  y: number;
}

export const WHOLE_PHOTO: Zoom = { scale: 1, x: 0, y: 0 };

const MAX_SCALE = 4;
/** Fingers that go back never meet the photo's own size exactly. */
const LEAST_SCALE = 1.02;

export const isZoomed = ({ scale }: Zoom) => scale > LEAST_SCALE;

/** However far fingers go, part of the photo stays in the window, whose longer side counts. */
export function limitZoom({ scale, x, y }: Zoom, longerSide: number): Zoom {
  const limited = Math.min(MAX_SCALE, scale);
  if (limited <= LEAST_SCALE) return WHOLE_PHOTO;
  const reach = longerSide * (limited - 1) * 0.55;
  const limitOffset = (offset: number) => Math.min(reach, Math.max(-reach, offset));
  return { scale: limited, x: limitOffset(x), y: limitOffset(y) };
}

/** Two fingers scale the photo and take it along; a single one only moves it. */
export function followFingers(zoom: Zoom, from: readonly Point[], to: readonly Point[]): Zoom {
  const [middle, target] = [findMiddle(from), findMiddle(to)];
  if (!middle || !target) return zoom;
  const [before, now] = [measureSpread(from).length, measureSpread(to).length];
  const scale = before > 0 && now > 0 ? (zoom.scale * now) / before : zoom.scale;
  return { scale, x: zoom.x + target.x - middle.x, y: zoom.y + target.y - middle.y };
}

/** A finger that went so far sideways, and more so than up or down, turns to another photo. */
interface TurnLimits {
  leastPx: number;
  /** How many times as far sideways. */
  slant: number;
}

/** 1 for the next photo, which comes from the right; 0 for none. */
export function readTurn({ x, y }: Point, { leastPx, slant }: TurnLimits): -1 | 0 | 1 {
  if (Math.abs(x) <= leastPx || Math.abs(x) <= slant * Math.abs(y)) return 0;
  return x < 0 ? 1 : -1;
}

/** Fingers that part so far on a small photo want to see it large. */
export function isSpread(startPx: number, nowPx: number): boolean {
  return nowPx > Math.max(startPx + 28, startPx * 1.1);
}
