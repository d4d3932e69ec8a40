import "./richText.css";
import { type CSSProperties, useMemo } from "react";
import { sanitizeRichTextHtml } from "../../core/rules/richText/sanitizeRichText";

interface RichTextViewProps {
  text?: unknown;
  className?: string;
  style?: CSSProperties;
}

/** What a store wrote with the editor, for those who read it. */
export function RichTextView({ text = "", className = "", style }: RichTextViewProps) {
  const html = useMemo(() => sanitizeRichTextHtml(text), [text]);
  return (
    <div
      className={`quorvi-rich-text ${className}`}
      style={style}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: it was built anew of harmless elements
      dangerouslySetInnerHTML={{ __html: html }}
    />
  );
}
