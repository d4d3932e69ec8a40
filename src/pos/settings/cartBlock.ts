import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import type { CartValues } from "./cartSettings";

/** What each block of the counter's settings gets from its section. */
export type CartBlockProps = Pick<SettingsSectionProps<CartValues>, "values" | "change">;
