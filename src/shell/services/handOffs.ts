import { useEffect } from "react";
import { asArray, toText } from "../../core/rules/text";
import { MENU_DRAFTS_EVENT, type MenuDrafts } from "../../restaurant/menu/menuDrafts";
import { startImportReview } from "../actions/importReview";
import { openTab } from "../actions/selectTab";
import { listNamedDrafts } from "../state/importDrafts";
import { useRequests } from "../state/requests";

/** The dishes that a restaurant's menu was read into are checked in the inventory, one by one. */
export function useMenuDrafts(): void {
  useEffect(() => {
    const receive = (event: Event) => {
      const { drafts } = (event as CustomEvent<MenuDrafts | null>).detail ?? {};
      const named = listNamedDrafts(asArray(drafts));
      if (!named.length) return;
      openTab("inventory");
      void startImportReview(named);
    };
    window.addEventListener(MENU_DRAFTS_EVENT, receive);
    return () => window.removeEventListener(MENU_DRAFTS_EVENT, receive);
  }, []);
}

/** If another order was asked for meanwhile, that request stays. */
export function onOrderEditRequestResolved(orderId: unknown): void {
  const id = toText(orderId).trim();
  useRequests.setState(({ orderEditRequest }) =>
    id && orderEditRequest?.order.id.trim() === id ? { orderEditRequest: null } : {},
  );
}

/** If another notice was tapped meanwhile, its request stays. */
export function onCatalogInboxOpenRequestConsumed(nonce: number): void {
  useRequests.setState(({ catalogInboxOpenRequest }) =>
    catalogInboxOpenRequest?.nonce === nonce ? { catalogInboxOpenRequest: null } : {},
  );
}
