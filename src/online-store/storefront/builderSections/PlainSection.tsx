/*
 * Draws a section as a plain title and paragraph. The paragraph holds the subtitle when the text
 * is empty, and both elements are rendered even without words.
 */
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import type { SectionProps } from "../storefrontProps";

/** A section's title and text. */
export function PlainSection({ settings, store }: SectionProps) {
  const { title, text, subtitle } = toFields(settings);
  return (
    <section className={`mx-auto px-4 ${store.theme.sectionWidthClassName} ${store.theme.sectionPaddingClassName}`}>
      <h2 className="font-bold text-2xl">{toText(title)}</h2>
      <p>{toText(text || subtitle)}</p>
    </section>
  );
}
