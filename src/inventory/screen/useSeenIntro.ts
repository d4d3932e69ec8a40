import { useState } from "react";
import { readStored, writeStored } from "../../core/runtime/deviceStorage";

/** Returns whether this person has read an introduction on this device, and the function that notes it. */
export function useSeenIntro(storageKey: string): [isSeen: boolean, markSeen: () => void] {
  const [isSeen, setIsSeen] = useState(() => readStored(storageKey) === "1");
  const markSeen = () => {
    writeStored(storageKey, "1");
    setIsSeen(true);
  };
  return [isSeen, markSeen];
}
