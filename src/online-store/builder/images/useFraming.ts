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

/** Holds how a picture is framed in the editor, with undo and redo. */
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

/** Creates the actions once, so that a drag only redraws what it changes. */
function createActions(setHistory: ChangeHistory) {
  /** A slider reports every position that it passes, so all changes during one press are joined into one step. */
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
    /** Handlers for an element that contains sliders. */
    sliderPresses: {
      onPointerDownCapture: () => {
        press = "begun";
      },
      onKeyDownCapture: () => {
        press = undefined;
      },
    },
    /** Begins a drag of the picture, which is one step, too. */
    startDrag: () => setHistory(beginStep),
    drag: (place: Pick<PremiumImageCrop, "x" | "y">) => add(continueStep, place),
  };
}
