import { use, useEffect, useLayoutEffect, useRef, useState } from "react";
import { EditSteps } from "./oneStep";

const PAUSE_MS = 220;

/**
 * Keeps what somebody types in sight until they leave the field. This is for texts that the document stores in another
 * form: shortened, without blanks at the end, or as a number within its limits. The text is passed on in the pauses of
 * typing. An emptied field is only passed on when it is left, since somebody who replaces a name empties it first. All
 * of it is one step to undo.
 */
export function useKeptTyping(value: string, onChange: (text: string) => void) {
  const [typed, setTyped] = useState<string>();
  const untold = useRef<string>(undefined);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isTyping = useRef(false);
  const { onStepStart, onStepEnd } = use(EditSteps);
  const latestOnChange = useRef(onChange);
  useLayoutEffect(() => {
    latestOnChange.current = onChange;
  });
  const tell = () => {
    clearTimeout(timer.current);
    const text = untold.current;
    untold.current = undefined;
    if (text !== undefined) latestOnChange.current(text);
  };
  const finish = () => {
    tell();
    if (isTyping.current) onStepEnd();
    isTyping.current = false;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: a field that goes away tells the last letters once.
  useEffect(() => finish, []);
  return {
    text: typed ?? value,
    type: (text: string) => {
      if (!isTyping.current) onStepStart();
      isTyping.current = true;
      setTyped(text);
      untold.current = text;
      clearTimeout(timer.current);
      if (text.trim()) timer.current = setTimeout(tell, PAUSE_MS);
    },
    leave: () => {
      finish();
      setTyped(undefined);
    },
  };
}
