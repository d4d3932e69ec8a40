/*
 * Holds the temporary order while a person arranges the side menu. activate copies the current
 * ids, move shifts one of them, and save hands the result to persistMenuOrder and leaves the mode;
 * leaving in another way drops the copy. The mode is visible outside React too, through marks on
 * the page that are set and cleared together with it.
 */
import { type Ref, useEffect, useImperativeHandle, useState } from "react";
import { useQuorviLanguage } from "../../../core/preferences/QuorviLanguageProvider";
import { useBackLayer } from "../../../ui/backLayer/useBackLayer";
import { moveToTarget } from "../../../ui/gestures/moveToTarget";
import { showNotification } from "../../services/notices";
import type { NavTab } from "../../settings/tabIds";
import { useNavigation } from "../../state/navigation";
import { useEscapeFromMode } from "../useEscapeFromMode";
import { clearMenuReorderMarks, markMenuReorder } from "./menuReorderMarks";

/** Functions of the side menu that the bottom bar can call. */
export interface MenuReorderActions {
  /**
   * Starts the arranging without a long press on an entry; it does nothing if the menu is empty.
   */
  activateFirst(): void;
}

interface MenuReorderInput {
  orderedPrimaryMenuItems: readonly NavTab[];
  persistMenuOrder: (ids: readonly string[]) => void;
  compact: boolean;
  actionsRef?: Ref<MenuReorderActions>;
}

/**
 * A person arranges the menu:
 *
 *   off ── long press ──> on ── "Listo" ──> off, and the order is kept
 *                          └── Escape, back, menu closed or narrowed ──> off, and the menu is as before
 */
export function useMenuReorder({ orderedPrimaryMenuItems, persistMenuOrder, compact, actionsRef }: MenuReorderInput) {
  const { translate } = useQuorviLanguage();
  const isMobileMenuOpen = useNavigation((navigation) => navigation.isMobileMenuOpen);
  // Null means that the mode is off. Ids are kept rather than entries, so names and badges stay
  // current during arranging; a page that disappears meanwhile is skipped.
  const [workingIds, setWorkingIds] = useState<string[] | null>(null);
  const isMenuReorderMode = workingIds !== null;
  const items = workingIds
    ? workingIds.flatMap((id) => orderedPrimaryMenuItems.find((item) => item.id === id) ?? [])
    : orderedPrimaryMenuItems;

  const activate = () => {
    if (orderedPrimaryMenuItems.length) setWorkingIds(orderedPrimaryMenuItems.map(({ id }) => id));
  };
  const deactivate = () => setWorkingIds(null);
  // A move that arrives after the mode has ended finds null and leaves it, so it can't turn the
  // mode on again.
  const move = (draggedId: string, targetId: string) =>
    setWorkingIds((ids) => ids && moveToTarget(ids, draggedId, targetId));
  const save = () => {
    persistMenuOrder(items.map(({ id }) => id));
    deactivate();
    showNotification(translate("Orden del menú guardado", "Menu order saved"));
  };

  // Without a dependency list the handle is renewed after each render, so activateFirst starts
  // from the current pages.
  useImperativeHandle(actionsRef, () => ({ activateFirst: activate }));
  // The drawer's own layer in useMenuDrawer can be open at the same time; its priority is 620.
  useBackLayer({
    id: "app:menu-reorder",
    label: translate("Reordenar menú", "Reorder menu"),
    priority: 640,
    isOpen: isMenuReorderMode,
    close: deactivate,
  });
  useEscapeFromMode(isMenuReorderMode, deactivate);
  // Reacts to changes of these two values. A mode started while isMobileMenuOpen is already false
  // therefore stays on.
  useEffect(() => {
    if (!isMobileMenuOpen || compact) setWorkingIds(null);
  }, [isMobileMenuOpen, compact]);
  useEffect(() => {
    if (!isMenuReorderMode) return;
    markMenuReorder();
    // As the effect's cleanup this runs when the mode ends and also when the menu unmounts during
    // arranging.
    return clearMenuReorderMarks;
  }, [isMenuReorderMode]);

  return { isMenuReorderMode, items, activate, move, save };
}
