/**
 * Caches a normalizing function: a value that it has returned before is returned unchanged. So typing into one section
 * doesn't normalize the others again. Records are never changed in place, so each change creates a new one, which is
 * normalized.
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
