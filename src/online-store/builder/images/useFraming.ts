import { useState } from "react";
import { normalizePremiumImageCrop, type PremiumImageCrop } from "../../../store-design/imageFraming";
import {
  beginStep,
  continueStep,
  type EditHistory,
  edit,
  redo,
  startHistory,
  undo,
} from "../../../ui/images/editHistory";

type ChangeHistory = (change: (history: EditHistory<PremiumImageCrop>) => EditHistory<PremiumImageCrop>) => void;

export type FramingActions = ReturnType<typeof createActions>;

/** How a picture is framed while somebody tries it out, with what can be taken back. */
export function useFraming(stored: unknown) {
  const [history, setHistory] = useState(() => startHistory(normalizePremiumImageCrop(stored)));
  const [actions] = useState(() => createActions(setHistory));
  return {
    crop: history.present,
    canUndo: history.past.length > 0,
    canRedo: history.future.length > 0,
    actions,
  };
}

/** They stay the same, so that a drag draws no more anew than what it changes. */
function createActions(setHistory: ChangeHistory) {
  /** A slider tells each place that it passes: a press on it is one step, however far it goes. */
  let press: "begun" | "moving" | undefined;

  const add = (how: typeof edit<PremiumImageCrop>, patch: Partial<PremiumImageCrop>) =>
    setHistory((history) => how(history, normalizePremiumImageCrop({ ...history.present, ...patch })));
  const go = (way: typeof undo<PremiumImageCrop>) => {
    press = undefined;
    setHistory(way);
  };
  const change = (patch: Partial<PremiumImageCrop>) => {
    add(press === "moving" ? continueStep : edit, patch);
    if (press) press = "moving";
  };
  return {
    undo: () => go(undo),
    redo: () => go(redo),
    change,
    reset: () => change(normalizePremiumImageCrop({})),
    /** Follows the sliders within an element. */
    sliderPresses: {
      onPointerDownCapture: () => {
        press = "begun";
      },
      onKeyDownCapture: () => {
        press = undefined;
      },
    },
    /** A drag of the picture: one step as well. */
    startDrag: () => setHistory(beginStep),
    drag: (place: Pick<PremiumImageCrop, "x" | "y">) => add(continueStep, place),
  };
}
