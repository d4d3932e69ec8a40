/**
 * What a reader gave is right already, and comes back as it is when it is read again: an owner who types a letter into one
 * section waits for that section alone. Whoever changes a record makes a new one, which is read.
 */
export function readOnce<Result extends object | undefined, More extends unknown[]>(
  read: (stored: unknown, ...more: More) => Result,
): (stored: unknown, ...more: More) => Result {
  const given = new WeakSet<object>();
  return (stored, ...more) => {
    if (typeof stored === "object" && stored !== null && given.has(stored)) return stored as Result;
    const result = read(stored, ...more);
    if (result) given.add(result);
    return result;
  };
}
