/*
 * Holds the draft of a store's bottom bar and the operations on it. Without a draft the bar is
 * derived from the store record, and with one from the draft's ids; either way only pages this
 * profile may open remain. The components draw the returned object and call its methods, which
 * replace the draft and so cause a new render. Nothing is written before saveQuickNavItems, so
 * dropping the draft brings the stored bar back.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { useQuorviLanguage } from "../../../core/preferences/QuorviLanguageProvider";
import { useBackLayer } from "../../../ui/backLayer/useBackLayer";
import { moveToTarget } from "../../../ui/gestures/moveToTarget";
import { showNotification } from "../../services/notices";
import type { TabId } from "../../settings/tabIds";
import { useNavigation } from "../../state/navigation";
import type { MenuInput } from "../tabEntries";
import { useEscapeFromMode } from "../useEscapeFromMode";
import { listBottomBarPages } from "./bottomBarPages";
import { chooseBottomBarIds, maxQuickNavItems, normalizeQuickNavItems } from "./quickNavItems";
import { saveBottomBarItems } from "./saveBottomBarItems";

/** The bar while it is being changed. */
interface Draft {
  /**
   * The store in which the draft was begun, compared on each render with the current one.
   */
  storeId: string;
  /**
   * Plain strings, since moving works on bare ids; normalizeQuickNavItems turns them back into
   * known page ids on each render.
   */
  ids: string[];
  isPickerOpen: boolean;
  isSaving: boolean;
}

export type BottomBar = ReturnType<typeof useBottomBarEditor>;

/**
 * The store's bottom bar, and its editor:
 *
 *   shown ── openQuickNavEditor ──> editing ── finish ──> saving ── saved ──> shown
 *     └────── cancel, Escape, back ────┴──── failed ─────────┘
 *
 * Somebody who doesn't want to wait for a slow save can leave: the answer then changes nothing but the bar itself.
 */
export function useBottomBarEditor(input: MenuInput, saveItems = saveBottomBarItems) {
  const { translate } = useQuorviLanguage();
  const [keptDraft, setDraft] = useState<Draft | null>(null);
  const { canManageStoreSettings } = input.flags;
  const storeId = input.store?.id ?? "";
  // Another store or profile doesn't continue what was begun.
  const draft = canManageStoreSettings && keptDraft?.storeId === storeId ? keptDraft : null;

  const pages = listBottomBarPages(input);
  const allowedIds = pages.map(({ id }) => id);
  // The draft is filtered again on every render, so a page that stops being available during
  // editing leaves the bar. If none of its pages remain, the defaults take over.
  const ids = draft ? normalizeQuickNavItems(draft.ids, allowedIds) : chooseBottomBarIds(allowedIds, input);
  const items = ids.flatMap((id) => pages.find((page) => page.id === id) ?? []);

  // Builds on the newest state and does nothing when there is no draft, so a late call, such as
  // closing the picker after cancelling, can't start an edit.
  const change = (changes: Partial<Draft>) => setDraft((current) => current && { ...current, ...changes });
  const cancel = () => setDraft(null);

  function openQuickNavEditor(): void {
    // Starts from the pages now shown, not from the raw stored list, so repeated or unavailable
    // ids don't enter the draft.
    if (canManageStoreSettings) setDraft({ storeId, ids, isPickerOpen: false, isSaving: false });
    else showNotification("No tienes permiso para editar la barra inferior.", "error");
  }

  // The subscription below is made once, yet this event sees the store, pages and permission of
  // the latest render. Called directly, the function would keep those of the first.
  const openWhenAsked = useEffectEvent(openQuickNavEditor);
  useEffect(
    () =>
      useNavigation.subscribe((navigation, before) => {
        // Reacts only when this value differs from the one before, so other changes in navigation
        // don't open the editor.
        if (navigation.bottomBarEdits !== before.bottomBarEdits) openWhenAsked();
      }),
    [],
  );

  function toggleQuickNavItem(id: TabId): void {
    // Limits are checked against the visible list: with six pages an addition is refused, and with
    // one its removal is. A new page goes to the end.
    const isShown = ids.includes(id);
    if (!isShown && ids.length >= maxQuickNavItems) {
      showNotification(`La barra permite maximo ${maxQuickNavItems} accesos.`, "error");
    } else if (isShown && ids.length === 1) {
      showNotification("Conserva al menos un acceso en la barra inferior.", "error");
    } else {
      change({ ids: isShown ? ids.filter((other) => other !== id) : [...ids, id] });
    }
  }

  function moveItem(draggedId: string, targetId: string): void {
    change({ ids: moveToTarget(ids, draggedId, targetId) });
  }

  async function saveQuickNavItems(): Promise<void> {
    // Stops when nothing is being edited, when a save is already running, or when there is no
    // store and the id is therefore empty.
    if (!draft || draft.isSaving || !storeId) return;
    const saving = { ...draft, isSaving: true };
    // Compares by identity: cancelling, or opening the editor again, puts something else in place
    // of this very object, so a late answer leaves the newer state alone.
    const endWith = (next: Draft | null) => setDraft((current) => (current === saving ? next : current));
    setDraft(saving);
    try {
      await saveItems(storeId, ids);
      endWith(null);
      // Shown even if the person has left the editor meanwhile, as the bar was saved all the same.
      showNotification("Accesos de la barra actualizados");
    } catch {
      // Puts back the draft from before the save, with the same pages and isSaving false, so it
      // can be tried again.
      endWith(draft);
      showNotification("No se pudo guardar la barra inferior", "error");
    }
  }

  useBackLayer({
    id: "app:bottom-bar-editor",
    label: translate("Editar accesos rápidos", "Edit shortcuts"),
    priority: 610,
    isOpen: draft !== null,
    close: cancel,
  });
  useEscapeFromMode(draft !== null, cancel);

  return {
    pages,
    items,
    isEditing: draft !== null,
    isSaving: draft?.isSaving ?? false,
    isPickerOpen: draft?.isPickerOpen ?? false,
    setIsPickerOpen: (isPickerOpen: boolean) => change({ isPickerOpen }),
    openQuickNavEditor,
    toggleQuickNavItem,
    moveItem,
    saveQuickNavItems,
    cancel,
  };
}
