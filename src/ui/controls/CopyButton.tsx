import { Copy } from "lucide-react";
import { type ComponentProps, useEffect, useState } from "react";
import { writeClipboardText } from "../feedback/clipboard";
import { QuorviSecondaryButton } from "./QuorviButtons";

interface CopyButtonProps extends Omit<ComponentProps<typeof QuorviSecondaryButton>, "icon" | "onClick"> {
  text: string;
  /** The button's text for a moment after copying. */
  copiedLabel?: string;
}

const TOLD_MS = 1_600;

/** Copies a text. If the browser can't, the button keeps silent: the text stands beside it. */
export function CopyButton({ text, copiedLabel = "Copiado", children = "Copiar", ...button }: CopyButtonProps) {
  const [copiedAt, setCopiedAt] = useState(0);
  useEffect(() => {
    if (!copiedAt) return;
    const timer = setTimeout(() => setCopiedAt(0), TOLD_MS);
    return () => clearTimeout(timer);
  }, [copiedAt]);
  const copy = () =>
    writeClipboardText(text).then(
      () => setCopiedAt(Date.now()),
      () => setCopiedAt(0),
    );
  return (
    <QuorviSecondaryButton {...button} icon={Copy} autoLoading={false} onClick={copy}>
      {copiedAt ? copiedLabel : children}
    </QuorviSecondaryButton>
  );
}
