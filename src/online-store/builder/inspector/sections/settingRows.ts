import type { Choice } from "../InspectorParts";

interface SettingOf<Name extends string> {
  setting: Name;
  label: string;
  /** Shares its line with the next one. */
  isHalf?: boolean;
}

/** One line of a section's form: which setting it shows, and how it is changed. */
export type SettingRow<Name extends string = string> =
  /** `list` is the id of what the field suggests. */
  | (SettingOf<Name> & { control: "text"; placeholder?: string; list?: string })
  | (SettingOf<Name> & { control: "area"; rows: number; placeholder?: string; isCode?: boolean })
  | (SettingOf<Name> & { control: "number"; min: number; max: number })
  | (SettingOf<Name> & { control: "choice"; options: readonly Choice[]; name?: string })
  | (SettingOf<Name> & { control: "check" })
  | (SettingOf<Name> & { control: "color" })
  /** The section's picture, its file and its address; and which part of it shows. */
  | { control: "picture"; label: string }
  | { control: "framing" }
  | { control: "note"; text: string };

export interface SectionForm<Name extends string = string> {
  /** Says in the markup whose form it is. */
  name?: string;
  rows: readonly SettingRow<Name>[];
}
