import type { AccessFlags } from "../settings/accessFlags";
import { isTabAvailable } from "../settings/tabAccess";
import { useRequests } from "../state/requests";
import { handleAppTabSelect } from "./selectTab";

/** Opens the page of products with those without measures. Undefined for whoever may not change them. */
export const getUnmeasuredOpener = (flags: AccessFlags) =>
  flags.canEditInventory && isTabAvailable("inventory", flags) ? openUnmeasured : undefined;

function openUnmeasured(): void {
  useRequests.setState({ areUnmeasuredRequested: true });
  handleAppTabSelect("inventory");
}
