import { useEffect } from "react";
import { asArray, toText } from "../../core/rules/text";
import { setActiveTab } from "../state/navigation";
import { type ProductDraft, useRequests } from "../state/requests";

const MENU_DRAFTS_EVENT = "quorvi:prepare-restaurant-menu-drafts";

/** The dishes that a restaurant's menu was read into are checked in the inventory, one by one. */
export function useMenuDrafts(): void {
  useEffect(() => {
    const receive = (event: Event) => {
      const { drafts } = (event as CustomEvent<{ drafts?: ProductDraft[] } | null>).detail ?? {};
      const named = asArray(drafts).filter(({ name }) => toText(name).trim());
      if (!named.length) return;
      useRequests.setState({ initialCatalogImportDrafts: named });
      setActiveTab("inventory");
    };
    window.addEventListener(MENU_DRAFTS_EVENT, receive);
    return () => window.removeEventListener(MENU_DRAFTS_EVENT, receive);
  }, []);
}

/** Another order may have been asked for in the meantime: that one stays. */
export function onOrderEditRequestResolved(orderId: unknown): void {
  const id = toText(orderId).trim();
  useRequests.setState(({ orderEditRequest }) =>
    id && orderEditRequest?.order.id.trim() === id ? { orderEditRequest: null } : {},
  );
}
