import { EllipsisVertical } from "lucide-react";
import { useRef, useState } from "react";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { OverlayPortal } from "../../ui/feedback/OverlayPortal";
import { useMenuKeys } from "../../ui/gestures/useMenuKeys";
import { useOutsidePress } from "../../ui/gestures/useOutsidePress";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import { MenuEntries } from "../../ui/menu/MenuEntries";
import { placeUnderButton } from "../../ui/menu/placeUnderButton";
import { getOrderMenuKey, type OrderPlace } from "../screen/ordersPageState";
import { listOrderMenuEntries, type OpenOrderMenu } from "./menuEntries";
import type { OrderCardPage } from "./orderActions";

interface OrderActionsMenuProps {
  order: OrderListEntry;
  place?: OrderPlace;
  page: OrderCardPage;
  /** Given only while the menu is open. */
  openMenu: OpenOrderMenu | undefined;
}

const LABEL = "Opciones del pedido";

/** All that can be done with an order, behind a round button. One is open at a time on the page, which knows which. */
export function OrderActionsMenu({ order, place = "main", page, openMenu }: OrderActionsMenuProps) {
  const [button, setButton] = useState<HTMLButtonElement | null>(null);
  return (
    <>
      <button
        ref={setButton}
        type="button"
        title={LABEL}
        aria-label={LABEL}
        aria-haspopup="menu"
        aria-expanded={openMenu !== undefined}
        data-quorvi-menu-button="true"
        onClick={(event) => {
          event.stopPropagation();
          page.toggleOrderActionsMenu(getOrderMenuKey(order, place), order);
        }}
        className="grid size-11 shrink-0 place-items-center rounded-full border border-line hover:border-ink"
      >
        <EllipsisVertical size={18} aria-hidden />
      </button>
      {openMenu && button && <OpenMenu order={order} place={place} page={page} openMenu={openMenu} opener={button} />}
    </>
  );
}

type OpenMenuProps = Required<OrderActionsMenuProps> & { openMenu: OpenOrderMenu; opener: HTMLElement };

/** Drawn at the end of the page: the dialog in which the orders often stand would cut it off. */
function OpenMenu({ order, place, page, openMenu, opener }: OpenMenuProps) {
  const list = useRef<HTMLDivElement>(null);
  const close = page.closeOrderActionsMenu;
  useOutsidePress((target) => opener.contains(target) || Boolean(list.current?.contains(target)), true, close);
  useMenuKeys(list, true, opener);
  useBackLayer({ id: "orders:card-menu", label: LABEL, priority: 945, isOpen: true, close });
  const { permissions, actions } = page;
  return (
    <OverlayPortal>
      <FloatingMenu aria-label={LABEL} opener={opener} place={placeUnderButton} zIndex="z-600" className="w-76">
        <div ref={list}>
          <MenuEntries
            entries={listOrderMenuEntries(order, { ...openMenu, place, permissions, actions })}
            onClose={close}
          />
        </div>
      </FloatingMenu>
    </OverlayPortal>
  );
}
