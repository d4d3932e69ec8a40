/*
 * Checks which sections listAdminSections returns for five kinds of profile. Each row pairs a set
 * of permissions with the ids it should produce, and one assertion serves all the rows.
 */
import { expect, test } from "vitest";
import { type AdminAccess, listAdminSections } from "./adminSections";

/**
 * Both depend on canAdminister alone, so they are expected in each row but the last, where that
 * permission is false.
 */
const EVERYBODYS = ["authorizations", "authHistory"];

// A row without the fourth element is tested as a shop. The restaurant's row may view sales
// channels and still lacks "marketplaces", because that section is for shops only.
test.each<[who: string, access: AdminAccess, sections: string[], restaurantMode?: boolean]>([
  [
    "the owner",
    {
      canAdminister: true,
      canEditSettings: true,
      canManageStores: true,
      canViewSalesChannels: true,
      canTestInvoices: false,
      isAccountOwner: true,
    },
    ["security", "store", "profiles", "marketplaces", ...EVERYBODYS, "cleanup", "recoveryBackup"],
  ],
  [
    "a restaurant's administrator",
    {
      canAdminister: true,
      canEditSettings: true,
      canManageStores: true,
      canViewSalesChannels: true,
      canTestInvoices: false,
      isAccountOwner: false,
    },
    ["store", "profiles", ...EVERYBODYS, "cleanup", "recoveryBackup"],
    true,
  ],
  [
    "who only approves discounts on the owner's device",
    {
      canAdminister: true,
      canEditSettings: false,
      canManageStores: false,
      canViewSalesChannels: false,
      canTestInvoices: false,
      isAccountOwner: true,
    },
    ["profiles", ...EVERYBODYS, "recoveryBackup"],
  ],
  [
    "an administrator on a device of the staff, where the store tries out electronic invoices",
    {
      canAdminister: true,
      canEditSettings: true,
      canManageStores: true,
      canViewSalesChannels: true,
      canTestInvoices: true,
      isAccountOwner: false,
    },
    ["store", "invoicePilot", "profiles", "marketplaces", ...EVERYBODYS, "cleanup", "recoveryBackup"],
  ],
  [
    "who looks after the sales channels alone",
    {
      canAdminister: false,
      canEditSettings: false,
      canManageStores: false,
      canViewSalesChannels: true,
      canTestInvoices: false,
      isAccountOwner: false,
    },
    ["marketplaces"],
  ],
])("%s finds in the administration what is theirs", (_, access, sections, restaurantMode = false) => {
  // Comparing whole arrays checks the order as well as the contents, so moving a section within
  // the list fails here too.
  expect(listAdminSections(access, restaurantMode).map(({ id }) => id)).toEqual(sections);
});
