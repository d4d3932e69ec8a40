/**
 * Finds words that no letter, digit or underscore continues on either side. ("\b" takes an accent for the end of a word.)
 * Upper and lower case are the same.
 */
export function wholeWords(words: string, flags = ""): RegExp {
  return new RegExp(String.raw`(?<![\p{L}\p{N}_])(?:${words})(?![\p{L}\p{N}_])`, `iu${flags}`);
}
