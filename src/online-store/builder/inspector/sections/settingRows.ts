import type { Choice } from "../InspectorParts";

interface SettingOf<Name extends string> {
  setting: Name;
  label: string;
  /** True when the field shares its line with the next one. */
  isHalf?: boolean;
}

/** One line of a section's form: which setting it shows, and how it is changed. */
export type SettingRow<Name extends string = string> =
  /** `list` is the id of the suggestions for the field. */
  | (SettingOf<Name> & { control: "text"; placeholder?: string; list?: string })
  | (SettingOf<Name> & { control: "area"; rows: number; placeholder?: string; isCode?: boolean })
  | (SettingOf<Name> & { control: "number"; min: number; max: number })
  | (SettingOf<Name> & { control: "choice"; options: readonly Choice[]; name?: string })
  | (SettingOf<Name> & { control: "check" })
  | (SettingOf<Name> & { control: "color" })
  /** "picture" edits the section's picture, and "framing" which part of it is shown. */
  | { control: "picture"; label: string }
  | { control: "framing" }
  | { control: "note"; text: string };

export interface SectionForm<Name extends string = string> {
  /** Names the form in a data attribute. */
  name?: string;
  rows: readonly SettingRow<Name>[];
}
