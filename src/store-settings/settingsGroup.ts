import type { StoreRecord } from "../core/rules/accountRecords";
import type { Fields } from "../core/rules/cloudValues";

/**
 * The settings of one matter: how the form shows them, and how the store's record keeps them. Each business folder has its
 * own, and the table in `storeSettingsForm` joins them. No two groups share a field.
 */
export interface SettingsGroup<Values extends object> {
  /** With what holds where the record says nothing. */
  read(store: StoreRecord): Values;
  /**
   * The values are this group's alone. The store is the record as it will be, as far as the groups before this one have
   * written it.
   */
  write(values: Values, store: StoreRecord): Fields;
}

/** While somebody types, a number can be empty, or end with its comma. */
export type NumberEntry = number | string;

export function toNumberEntry(typed: string): NumberEntry {
  return String(Number(typed)) === typed ? Number(typed) : typed;
}

export function clampEntry(entry: NumberEntry, least: number, most = Number.POSITIVE_INFINITY): number {
  return Math.min(most, Math.max(least, Number(entry) || 0));
}

/** Switches as the record has them. Each stands in the table with what holds until somebody touches it. */
export function readSwitches<Name extends string>(
  store: StoreRecord,
  defaults: Readonly<Record<Name, boolean>>,
): Record<Name, boolean> {
  const names = Object.keys(defaults) as Name[];
  const isOn = (name: Name) => (defaults[name] ? store[name] !== false : Boolean(store[name]));
  return Object.fromEntries(names.map((name) => [name, isOn(name)])) as Record<Name, boolean>;
}
