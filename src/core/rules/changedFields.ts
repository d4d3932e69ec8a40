import type { Fields } from "./cloudValues";
import { hasSameContent } from "./fingerprint";

/**
 * Returns the fields of a form that differ from the record as the form showed it. Others may have changed the rest
 * meanwhile. Older records lack fields that a form hands over empty.
 */
export function pickChangedFields<Row extends object>(form: Row, shown: object): Partial<Row> {
  const isChanged = ([name, value]: [string, unknown]) =>
    !hasSameContent(value || null, (shown as Fields)[name] || null);
  return Object.fromEntries(Object.entries(form).filter(isChanged)) as Partial<Row>;
}
