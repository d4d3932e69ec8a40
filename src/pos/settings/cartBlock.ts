import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import type { CartValues } from "./cartSettings";

/** What a block of the counter's settings needs of their section. */
export type CartBlockProps = Pick<SettingsSectionProps<CartValues>, "values" | "change">;
