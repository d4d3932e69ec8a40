import type { AccessFlags } from "../settings/accessFlags";
import { mayOpenTab } from "../settings/tabAccess";
import { openTab } from "./selectTab";

/** Opens the page of products with those without measures. Undefined for whoever may not change them. */
export const getUnmeasuredOpener = (flags: AccessFlags) =>
  flags.canEditInventory && mayOpenTab("inventory", flags) ? openUnmeasured : undefined;

const openUnmeasured = () => void openTab("inventory", { areUnmeasuredRequested: true });
