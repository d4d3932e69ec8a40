import { useEffect, useState } from "react";
import { writeClipboardText } from "../../../../ui/feedback/clipboard";

const TOLD_MS = 1_400;

/** Which of several texts was copied last, for a moment. Where the browser copies nothing, they can still be selected. */
export function useCopied() {
  const [copied, setCopied] = useState({ name: "" });
  useEffect(() => {
    if (!copied.name) return;
    const timer = setTimeout(() => setCopied({ name: "" }), TOLD_MS);
    return () => clearTimeout(timer);
  }, [copied]);
  const copy = (name: string, text: string) =>
    writeClipboardText(text).then(
      () => setCopied({ name }),
      () => {},
    );
  return { copied: copied.name, copy };
}
