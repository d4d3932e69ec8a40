/**
 * Gives iPhones that stay at iOS 15 or 16 what their browsers lack. Their owners buy in catalogs like everybody else. The
 * patterns of what buyers load also do without looking behind, since those with iOS 15 read no file with one.
 */
const copies = {
  toReversed(this: unknown[]) {
    return [...this].reverse();
  },
  toSorted(this: unknown[], compare?: (one: unknown, other: unknown) => number) {
    return [...this].sort(compare);
  },
  toSpliced(this: unknown[], ...change: [number, number, ...unknown[]]) {
    const copy = [...this];
    copy.splice(...change);
    return copy;
  },
  with(this: unknown[], index: number, value: unknown) {
    const copy = [...this];
    copy[index < 0 ? index + copy.length : index] = value;
    return copy;
  },
};

for (const [name, value] of Object.entries(copies)) {
  if (!(name in Array.prototype)) Object.defineProperty(Array.prototype, name, { value, configurable: true });
}

// Missing up to iOS 16.
URL.canParse ??= (address, base) => {
  try {
    return Boolean(new URL(address, base));
  } catch {
    return false;
  }
};

// Missing up to iOS 15.
AbortSignal.timeout ??= (limitMs) => {
  const limit = new AbortController();
  setTimeout(() => limit.abort(new DOMException("The limit has passed.", "TimeoutError")), limitMs);
  return limit.signal;
};
