import { useRef, useState } from "react";
import { normalizePremiumImageCrop, type PremiumImageCrop } from "../../../store-design/imageFraming";
import { beginStep, continueStep, edit, redo, startHistory, undo } from "../../../ui/images/editHistory";

/** How a picture is framed while somebody tries it out, with what can be taken back. */
export function useFraming(stored: unknown) {
  const [history, setHistory] = useState(() => startHistory(normalizePremiumImageCrop(stored)));
  /** A slider tells each place that it passes: a press on it is one step, however far it goes. */
  const press = useRef<"begun" | "moving">(undefined);

  const change = (patch: Partial<PremiumImageCrop>) => {
    const add = press.current === "moving" ? continueStep : edit;
    if (press.current) press.current = "moving";
    setHistory((current) => add(current, normalizePremiumImageCrop({ ...current.present, ...patch })));
  };
  const step = (go: typeof undo<PremiumImageCrop>) => {
    press.current = undefined;
    setHistory(go);
  };
  return {
    crop: history.present,
    canUndo: history.past.length > 0,
    canRedo: history.future.length > 0,
    undo: () => step(undo),
    redo: () => step(redo),
    change,
    reset: () => change(normalizePremiumImageCrop({})),
    /** Follows the sliders within an element. */
    sliderPresses: {
      onPointerDownCapture: () => {
        press.current = "begun";
      },
      onKeyDownCapture: () => {
        press.current = undefined;
      },
    },
    /** A drag of the picture: one step as well. */
    startDrag: () => setHistory(beginStep),
    drag: (place: Pick<PremiumImageCrop, "x" | "y">) =>
      setHistory((current) => continueStep(current, normalizePremiumImageCrop({ ...current.present, ...place }))),
  };
}

export type Framing = ReturnType<typeof useFraming>;
