/** A space that must not be broken, as between "$" and an amount, is no place for a new line. */
const BREAKS = /[^\S\u00a0]+/;

/**
 * Breaks a text into lines of at most this width. Words for which no line is left are dropped, though a shorter one after
 * them may still fit; a single word that is too long keeps its line, and is drawn narrower.
 */
export function wrapWords(
  text: string,
  { width, maxLines }: { width: number; maxLines: number },
  measure: (text: string) => number,
): string[] {
  const lines = [""];
  for (const word of text.split(BREAKS).filter(Boolean)) {
    const line = lines.at(-1);
    const longer = line ? `${line} ${word}` : word;
    if (!line || measure(longer) <= width) lines[lines.length - 1] = longer;
    else if (lines.length < maxLines) lines.push(word);
  }
  return lines;
}
