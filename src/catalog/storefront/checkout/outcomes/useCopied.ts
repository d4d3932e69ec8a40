import { useEffect, useState } from "react";
import { writeClipboardText } from "../../../../ui/feedback/clipboard";

const TOLD_MS = 1_400;

/**
 * Copies texts, and says for a moment which one was copied last. If the browser can't copy, the buyer can still select
 * them.
 */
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
