import type { CartValues } from "../pos/settings/cartSettings";
import type { IdentityValues } from "../store-settings/identitySettings";
import type { SettingsSectionProps } from "../store-settings/settingsSection";

export type RestaurantCounterValues = Pick<IdentityValues, "restaurant"> & CartValues;

export type CounterSettingsProps = Pick<
  SettingsSectionProps<RestaurantCounterValues>,
  "values" | "change" | "showNotification"
>;

/** A dialog of the counter's settings. It changes the form, which is saved as a whole. */
export type CounterDialogProps = CounterSettingsProps & { onClose: () => void };

export const COUNTER_DIALOG = {
  mobileFull: true,
  allowTouchScroll: true,
  backLayerPriority: 940,
  bodyClassName: "flex flex-col gap-3 *:shrink-0",
} as const;
