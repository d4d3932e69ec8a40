import { type PointerEvent, type RefObject, useRef } from "react";
import { applyWatermarkGesture, type LayerPlacement, type Point } from "./layerPlacement";

interface GestureSettings<Layer extends LayerPlacement> {
  /** The photo in whose percents the layers stand. */
  frameRef: RefObject<HTMLElement | null>;
  /** The layers that can be moved. Each element carries its place in this list as `data-watermark-layer`. */
  layers: readonly Layer[];
  /** A finger is on it, and may yet move nothing. */
  onSelectLayer?: (index: number) => void;
  /**
   * Returns the layer that stands where its element is, for layers that can stand elsewhere than their percentages say.
   */
  placeLayer?: (layer: Layer, frame: Size, element: Size) => Layer;
  onChangeLayer: (layer: Layer, index: number) => void;
}

interface Size {
  width: number;
  height: number;
}

interface Gesture<Layer> {
  index: number;
  /** The layer as the fingers have left it: their next move can come before the screen shows it. */
  layer: Layer;
  fingers: Map<number, Point>;
}

const MOST_FINGERS = 2;

/**
 * Moves what lies on a photo with one finger, and turns and scales it with two. The first finger goes down on the layer, the
 * second anywhere on the frame. The handlers belong to the frame, and what lies in it hears nothing of these fingers.
 */
export function useCatalogWatermarkGesture<Layer extends LayerPlacement>(settings: GestureSettings<Layer>) {
  const { frameRef, layers, onSelectLayer, onChangeLayer } = settings;
  const gesture = useRef<Gesture<Layer>>(null);

  const findPoint = ({ clientX, clientY }: PointerEvent): Point => {
    const frame = frameRef.current?.getBoundingClientRect();
    return { x: clientX - (frame?.left ?? 0), y: clientY - (frame?.top ?? 0) };
  };

  const press = (event: PointerEvent<HTMLElement>) => {
    if (event.pointerType === "mouse" && event.button !== 0) return;
    const isFirst = !gesture.current;
    gesture.current ??= startGesture(event.target, settings);
    if (!gesture.current) return;
    const { index, fingers } = gesture.current;
    if (fingers.size >= MOST_FINGERS) return;
    if (isFirst) onSelectLayer?.(index);
    keepFromOthers(event);
    fingers.set(event.pointerId, findPoint(event));
    event.currentTarget.setPointerCapture(event.pointerId);
  };

  const move = (event: PointerEvent<HTMLElement>) => {
    const { current } = gesture;
    const frame = frameRef.current?.getBoundingClientRect();
    if (!current?.fingers.has(event.pointerId) || !frame) return;
    keepFromOthers(event);
    if (!layers[current.index]) return;
    const before = [...current.fingers.values()];
    current.fingers.set(event.pointerId, findPoint(event));
    const after = [...current.fingers.values()];
    current.layer = applyWatermarkGesture(current.layer, { before, after, width: frame.width, height: frame.height });
    onChangeLayer(current.layer, current.index);
  };

  const lift = (event: PointerEvent<HTMLElement>) => {
    gesture.current?.fingers.delete(event.pointerId);
    if (!gesture.current?.fingers.size) gesture.current = null;
  };

  return {
    onPointerDownCapture: press,
    onPointerMoveCapture: move,
    onPointerUpCapture: lift,
    onPointerCancelCapture: lift,
    onLostPointerCapture: lift,
  };
}

function startGesture<Layer extends LayerPlacement>(
  pressed: EventTarget,
  { frameRef, layers, placeLayer }: GestureSettings<Layer>,
): Gesture<Layer> | null {
  const element = pressed instanceof Element ? pressed.closest<HTMLElement>("[data-watermark-layer]") : null;
  const index = Number(element?.dataset.watermarkLayer);
  const layer = layers[index];
  const frame = frameRef.current;
  if (!layer || !element || !frame) return null;
  const measure = ({ offsetWidth, offsetHeight }: HTMLElement) => ({ width: offsetWidth, height: offsetHeight });
  return { index, layer: placeLayer?.(layer, measure(frame), measure(element)) ?? layer, fingers: new Map() };
}

function keepFromOthers(event: PointerEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
