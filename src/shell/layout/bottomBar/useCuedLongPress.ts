import { useRef } from "react";
import { armLongPressCue, confirmLongPressCue, resetLongPressCue } from "../../../ui/gestures/longPressCue";
import type { LongPressContext } from "../../../ui/gestures/longPressOptions";
import { useLongPress } from "../../../ui/gestures/useLongPress";

interface CuedLongPress<Context> {
  source: string;
  /** A card tells what the press is about to do, to those who may do it. */
  isAllowed: boolean;
  cueSelector: string;
  onTap: (context: Context) => void;
  onLongPress: () => void;
}

/** A button of the bottom bar: a tap and a long press do different things. */
export function useCuedLongPress<Context extends LongPressContext>({
  source,
  isAllowed,
  cueSelector,
  onTap,
  onLongPress,
}: CuedLongPress<Context>) {
  const cueRef = useRef<HTMLDivElement>(null);
  const setCue = (change: (cue: HTMLElement) => void) => {
    if (cueRef.current) change(cueRef.current);
  };
  const closeCue = () => setCue(resetLongPressCue);
  const { getLongPressProps, isLongPressed } = useLongPress<Context>({
    source,
    disablePointerCapture: true,
    preferNativeTouchOnCoarsePointer: true,
    getVisualTarget: () => cueSelector,
    onStart: () => isAllowed && setCue(armLongPressCue),
    onCancel: closeCue,
    onLongPress() {
      if (isAllowed) setCue(confirmLongPressCue);
      onLongPress();
    },
    onEnd({ context, wasLongPressed }) {
      // On a touch screen, no click follows the tap.
      if (!wasLongPressed && isLongPressed()) onTap(context);
    },
  });
  return { cueRef, closeCue, getLongPressProps };
}
