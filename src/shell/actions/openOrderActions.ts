import type { Fields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import type { AccessFlags } from "../settings/accessFlags";
import { mayOpenTab } from "../settings/tabAccess";
import type { TabId } from "../settings/tabIds";
import { openTab } from "./selectTab";

/** An order on its page, with all that can be done with it. Closing it leads back to the tab. */
export function openOrderActions(order: Fields, tab: TabId): void {
  const request = { openActionsMenu: true, restoreNonce: Date.now(), returnContext: { tab } };
  openTab("orders", { restoreOrderDetail: { ...order, ...request } });
}

/**
 * Opens the order of store credit, which is the only place to change or void it. Undefined for people without a page of
 * orders.
 */
export const getCreditOrderOpener = (flags: AccessFlags, tab: keyof typeof creditOpeners) =>
  mayOpenTab("orders", flags) ? creditOpeners[tab] : undefined;

const creditOpeners = {
  pos: (credit: StoreRow) => openOrderActions(describeAsOrder(credit), "pos"),
  admin: (credit: StoreRow) => openOrderActions(describeAsOrder(credit), "admin"),
};

/** The till's list of the day gives the credit another id than its record has. */
const describeAsOrder = (credit: StoreRow): Fields => ({
  ...credit,
  id: `layaway-${toText(credit.originalId) || credit.id}`,
  sourceType: "layaway",
});
