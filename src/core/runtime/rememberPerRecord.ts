/**
 * Keeps what was worked out of a record with the record. One that changes is another object and is worked out anew; the
 * other 50,000 aren't.
 */
export function rememberPerRecord<Row extends object, Result>(
  workOut: (record: Row) => Result,
): (record: Row) => Result {
  const known = new WeakMap<Row, Result>();
  return (record) => {
    const held = known.get(record);
    if (held !== undefined || known.has(record)) return held as Result;
    const result = workOut(record);
    known.set(record, result);
    return result;
  };
}
