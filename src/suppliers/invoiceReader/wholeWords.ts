/**
 * Matches whole words, ignoring case: no letter, digit or underscore may stand beside them. "\b" doesn't do this,
 * because it treats a letter with an accent as the end of a word.
 */
export function wholeWords(words: string, flags = ""): RegExp {
  return new RegExp(String.raw`(?<![\p{L}\p{N}_])(?:${words})(?![\p{L}\p{N}_])`, `iu${flags}`);
}
