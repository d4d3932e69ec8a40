import { readSwitches, type SettingsGroup } from "../../../store-settings/settingsGroup";

/** What the store's people are told of. */
const SWITCHES = {
  notificationFiadosEnabled: true,
  notificationFiadosSameDay: true,
  notificationFiadosTwoDaysBefore: false,
  notificationFiadosFiveDaysBefore: false,
  notificationOrdersEnabled: true,
  notificationInventoryEnabled: true,
  notificationStockEnabled: true,
  notificationCustomOrdersEnabled: true,
  notificationShippingEnabled: true,
  notificationSupportEnabled: true,
  notificationChatEnabled: true,
  notificationAuthorizationsEnabled: true,
  notificationBackupsEnabled: true,
  notificationSyncEnabled: true,
};

export type NotificationValues = Record<keyof typeof SWITCHES, boolean>;

export const notificationSettings: SettingsGroup<NotificationValues> = {
  read: (store) => ({
    ...readSwitches(store, SWITCHES),
    // Older records have one switch where there are two now.
    notificationInventoryEnabled: (store.notificationInventoryEnabled ?? store.notificationStockEnabled) !== false,
    notificationChatEnabled: (store.notificationChatEnabled ?? store.notificationSupportEnabled) !== false,
  }),
  write: (values) => ({ ...values }),
};
