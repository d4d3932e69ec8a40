import { expect, test } from "vitest";
import { type AdminAccess, adminSections } from "./adminSections";

const EVERYBODYS = ["profiles", "authorizations", "authHistory"];

test.each<[who: string, access: AdminAccess, sections: string[]]>([
  [
    "the owner",
    { canEditSettings: true, canManageStores: true, isAccountOwner: true },
    ["security", "store", ...EVERYBODYS, "cleanup", "recoveryBackup"],
  ],
  [
    "who only approves discounts on the owner's device",
    { canEditSettings: false, canManageStores: false, isAccountOwner: true },
    [...EVERYBODYS, "recoveryBackup"],
  ],
  [
    "an administrator on a device of the staff",
    { canEditSettings: true, canManageStores: true, isAccountOwner: false },
    ["store", ...EVERYBODYS, "cleanup", "recoveryBackup"],
  ],
])("%s finds in the administration what is theirs", (_, access, sections) => {
  expect(adminSections.filter(({ isShown }) => isShown(access)).map(({ id }) => id)).toEqual(sections);
});
