import { use, useEffect, useLayoutEffect, useRef, useState } from "react";
import { EditSteps } from "./oneStep";

const PAUSE_MS = 220;

/**
 * For texts that the document keeps in another form than they are typed: shorter, without the blank at their end, or as a
 * number within its limits. What was typed stays in sight until its field is left. The document hears of it in the pauses,
 * and of an emptied field only when it is left: somebody who types a name anew empties it first. To undo, all of it is one
 * step.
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
