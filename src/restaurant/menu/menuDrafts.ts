import type { ImportedProductDraft } from "../../inventory/editor/importReview/importDraft";

/** The event by which the application takes over dishes that were read from a menu. */
export const MENU_DRAFTS_EVENT = "quorvi:prepare-restaurant-menu-drafts";

export interface MenuDrafts {
  drafts?: ImportedProductDraft[];
}

export function handOverMenuDrafts(drafts: ImportedProductDraft[]): void {
  window.dispatchEvent(new CustomEvent<MenuDrafts>(MENU_DRAFTS_EVENT, { detail: { drafts } }));
}
