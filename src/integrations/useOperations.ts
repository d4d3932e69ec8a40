import { useRef, useState } from "react";
import type { ShowNotification } from "../ui/feedback/notification";

interface OperationTexts {
  success?: string;
  /** The message when the error has none. */
  fallback: string;
}

/**
 * Runs one operation at a time on a service outside of Quorvi. Disable the buttons for others while `busyKey` is set:
 *
 *     operation ──▶ answer ──▶ notice ──▶ `finish` is called ──▶ `busyKey` is empty
 *          └──────▶ failure ──▶ `errorText` and a notice ───────────────┘
 */
export function useOperations<Key extends string>(showNotification: ShowNotification, firstKey: Key | "" = "") {
  const [busyKey, setBusyKey] = useState<Key | "">(firstKey);
  const [errorText, setErrorText] = useState("");
  const isRunning = useRef(false);

  const tellFailure = (error: unknown, fallback: string) => {
    const message = describeFailure(error, fallback);
    setErrorText(message);
    showNotification(message, "error");
  };

  /** Runs an operation. Resolves to undefined when it failed, after telling the person. */
  const run = async <Answer>(
    key: Key,
    { success, fallback }: OperationTexts,
    request: () => Promise<Answer>,
    finish: (answer: Answer) => unknown,
  ): Promise<Answer | undefined> => {
    // A second press can come before the buttons are rendered as disabled.
    if (isRunning.current) return undefined;
    isRunning.current = true;
    setBusyKey(key);
    setErrorText("");
    try {
      const answer = await request();
      if (success) showNotification(success, "success");
      await finish(answer);
      return answer;
    } catch (error) {
      tellFailure(error, fallback);
      return undefined;
    } finally {
      isRunning.current = false;
      setBusyKey("");
    }
  };

  return { busyKey, setBusyKey, errorText, setErrorText, tellFailure, run };
}

export const describeFailure = (error: unknown, fallback: string): string =>
  (error instanceof Error && error.message) || fallback;
