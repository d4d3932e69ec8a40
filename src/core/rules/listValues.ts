/** Takes it out, or adds it at the end while there is room. */
export const toggleListValue = <Value>(
  list: readonly Value[],
  value: Value,
  most = Number.POSITIVE_INFINITY,
): Value[] => (list.includes(value) ? list.filter((known) => known !== value) : [...list, value].slice(0, most));
