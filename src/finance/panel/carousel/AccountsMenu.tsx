/*
 * Shows a button that opens a floating list of the accounts, where a click picks one and a long
 * drag sorts them. The order comes from the carousel's own hook call, so rows and cards share one
 * sequence and sorting here also moves the cards. Picking a row hands its id to `onSelect` and
 * closes the list. The open state lives here, while the reorder mode belongs to the shared hook,
 * so closing has to reset both.
 */
import { List } from "lucide-react";
import { useRef, useState } from "react";
import { normalizeHexColor } from "../../../core/rules/colours";
import { useBackLayer } from "../../../ui/backLayer/useBackLayer";
import { OverlayPortal } from "../../../ui/feedback/OverlayPortal";
import { useMenuKeys } from "../../../ui/gestures/useMenuKeys";
import { useOutsidePress } from "../../../ui/gestures/useOutsidePress";
import type { useReorderableFilterBar } from "../../../ui/gestures/useReorderableFilterBar";
import { FloatingMenu } from "../../../ui/menu/FloatingMenu";
import { placeAccountsMenu } from "./accountsMenuPlace";
import { DEFAULT_CARD_COLOR, type FinanceAccountCard } from "./FinanceBalanceCard";

interface AccountsMenuProps {
  listId: string;
  /**
   * The carousel passes its whole hook result down. A second call of the hook here would keep an
   * order apart from that of the cards.
   */
  order: ReturnType<typeof useReorderableFilterBar<FinanceAccountCard>>;
  activeId: string;
  onSelect: (id: string) => void;
}

/** Lists all accounts by name, and lets the person sort them. */
export function AccountsMenu({ listId, order, activeId, onSelect }: AccountsMenuProps) {
  const { orderedItems, getItemProps, isReorderMode, finishReorder } = order;
  // The button is held in state, not in a ref, because rendering depends on it: the menu needs it
  // as its `opener`, and is drawn only once it is known.
  const [button, setButton] = useState<HTMLButtonElement | null>(null);
  const menu = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  // Each way of closing goes through here, so that a list closed while it is being sorted does not
  // open again in reorder mode.
  const close = () => {
    setIsOpen(false);
    finishReorder();
  };
  // The menu is drawn in a portal, so button and menu are tested separately. The button counts as
  // inside because its own click already toggles the list; otherwise the press would close it and
  // the click that follows would open it again.
  const isInside = (target: Element) => Boolean(button?.contains(target) || menu.current?.contains(target));
  // Escape first ends a drag, and only then closes the list.
  useOutsidePress(isInside, isOpen && !isReorderMode, close);
  useMenuKeys(menu, isOpen, button ?? undefined);
  useBackLayer({ id: "finance:accounts-menu", label: "Cuentas disponibles", isOpen, close });
  return (
    <>
      <button
        ref={setButton}
        type="button"
        aria-label="Abrir lista de cuentas"
        title="Abrir lista de cuentas"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        data-quorvi-menu-button="true"
        onClick={() => (isOpen ? close() : setIsOpen(true))}
        className="grid size-11 shrink-0 place-items-center rounded-control border border-line bg-surface hover:border-ink"
      >
        <List size={18} aria-hidden />
      </button>
      {isOpen && button && (
        <OverlayPortal>
          <div ref={menu}>
            <FloatingMenu
              aria-label="Cuentas disponibles"
              opener={button}
              place={placeAccountsMenu}
              data-quorvi-reorder-scroll={listId}
              data-quorvi-filter-reorder-mode={isReorderMode}
              className="w-62 select-none"
            >
              <p className="px-3 pt-2 pb-1 font-semibold text-small">Cuentas disponibles</p>
              {orderedItems.map(({ id, title, color }) => (
                <button
                  key={id}
                  {...getItemProps(id)}
                  type="button"
                  role="menuitemradio"
                  aria-checked={id === activeId}
                  onClick={() => {
                    // In reorder mode a click on a row belongs to the sorting, so it must neither
                    // change the account in sight nor close the list.
                    if (isReorderMode) return;
                    onSelect(id);
                    close();
                  }}
                  className="flex min-h-11 w-full items-center gap-3 rounded-control bg-surface px-3 text-left hover:bg-surface-2 aria-checked:bg-surface-2 aria-checked:font-semibold"
                >
                  <span
                    aria-hidden
                    style={{ background: normalizeHexColor(color) || DEFAULT_CARD_COLOR }}
                    className="size-3 shrink-0 rounded-full outline-1 outline-muted"
                  />
                  <span className="min-w-0 truncate">{title}</span>
                </button>
              ))}
              <p className="px-3 pt-1 pb-2 text-caption text-muted">Mantén presionado para reordenar.</p>
            </FloatingMenu>
          </div>
        </OverlayPortal>
      )}
    </>
  );
}
