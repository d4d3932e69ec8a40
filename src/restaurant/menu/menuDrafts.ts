import type { ImportedProductDraft } from "../../inventory/editor/importReview/importDraft";

/** By which the application around a restaurant's settings takes over the dishes that a menu was read into. */
export const MENU_DRAFTS_EVENT = "quorvi:prepare-restaurant-menu-drafts";

export interface MenuDrafts {
  drafts?: ImportedProductDraft[];
}

export function handOverMenuDrafts(drafts: ImportedProductDraft[]): void {
  window.dispatchEvent(new CustomEvent<MenuDrafts>(MENU_DRAFTS_EVENT, { detail: { drafts } }));
}
