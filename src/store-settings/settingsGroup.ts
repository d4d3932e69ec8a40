import type { StoreRecord } from "../core/rules/accountRecords";
import type { Fields } from "../core/rules/cloudValues";

/**
 * The settings of one topic: how the form shows them, and how the store's record stores them. Each business folder has
 * its own group, and the table in `storeSettingsForm` joins them. No two groups share a field.
 */
export interface SettingsGroup<Values extends object> {
  /** Reads the values from the store's record, with defaults for missing fields. */
  read(store: StoreRecord): Values;
  /**
   * Returns the changed fields of the record. `values` contains only this group's values, and `store` is the record
   * with the changes of the groups before this one.
   */
  write(values: Values, store: StoreRecord): Fields;
}

/** A number as it is being typed. It can be empty or end with a comma. */
export type NumberEntry = number | string;

export function toNumberEntry(typed: string): NumberEntry {
  return String(Number(typed)) === typed ? Number(typed) : typed;
}

export function clampEntry(entry: NumberEntry, least: number, most = Number.POSITIVE_INFINITY): number {
  return Math.min(most, Math.max(least, Number(entry) || 0));
}

/** Reads fields that can be on or off. `defaults` tells what applies to a field that was never set. */
export function readSwitches<Name extends string>(
  store: StoreRecord,
  defaults: Readonly<Record<Name, boolean>>,
): Record<Name, boolean> {
  const names = Object.keys(defaults) as Name[];
  const isOn = (name: Name) => (defaults[name] ? store[name] !== false : Boolean(store[name]));
  return Object.fromEntries(names.map((name) => [name, isOn(name)])) as Record<Name, boolean>;
}
