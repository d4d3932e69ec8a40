/*
 * Translates the notification switches between the store's record and the form. Reading fills gaps
 * from the table of defaults, then settles two switches that can fall back on another field.
 */
import { readSwitches, type SettingsGroup } from "../../../store-settings/settingsGroup";

/** The notices that the store's people can receive, with their defaults. */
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

/**
 * Derived from the table, so a switch added there belongs to the form's values too.
 */
export type NotificationValues = Record<keyof typeof SWITCHES, boolean>;

export const notificationSettings: SettingsGroup<NotificationValues> = {
  // The later members replace what the spread gave. With only notificationStockEnabled stored as
  // false, notificationInventoryEnabled becomes false too; with neither stored, it is true.
  read: (store) => ({
    ...readSwitches(store, SWITCHES),
    // Older records have one field for what are two settings now.
    notificationInventoryEnabled: (store.notificationInventoryEnabled ?? store.notificationStockEnabled) !== false,
    notificationChatEnabled: (store.notificationChatEnabled ?? store.notificationSupportEnabled) !== false,
  }),
  write: (values) => ({ ...values }),
};
