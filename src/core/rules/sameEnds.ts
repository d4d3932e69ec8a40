/**
 * How many records two lists have in common from the beginning on, and how many of the others up to the end. What is worked
 * out for a long list goes on from there when one of its records changes.
 */
export function countSameEnds(before: readonly unknown[], after: readonly unknown[]): [start: number, end: number] {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start++;
  let end = 0;
  while (end < shorter - start && before[before.length - 1 - end] === after[after.length - 1 - end]) end++;
  return [start, end];
}
