/*
 * Shows the inbox of orders in a dialog, with buttons to refresh it, empty it and look through
 * what was deleted. The rows come from one hook and feed both the list and the deletion, so both
 * work on the same orders. Confirming a transfer, loading an order and asking about it go through
 * the shared stores rather than through props. The questions and the deletion windows are mounted
 * inside the dialog, and so exist only while it is open.
 */
import { EllipsisVertical, History, RefreshCw, Trash2 } from "lucide-react";
import { useState } from "react";
import type { StoreRow } from "../../core/rules/storeRow";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { MenuEntries, type MenuEntry } from "../../ui/menu/MenuEntries";
import { OverlayMenu } from "../../ui/menu/OverlayMenu";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useIsSettled } from "../../ui/useIsSettled";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";
import { CatalogOrderQuestions } from "./CatalogOrderQuestions";
import { askToConfirmTransfer, confirmCatalogTransfer } from "./confirmCatalogTransfer";
import { InboxDeletionDialogs } from "./deletion/InboxDeletionDialogs";
import { useInboxDeletion } from "./deletion/useInboxDeletion";
import { InboxRow } from "./InboxRow";
import { loadCatalogOrderIntoCart } from "./loadCatalogOrder";
import { useInboxRefresh } from "./useInboxRefresh";
import { useInboxRows } from "./useInboxRows";
import { useReservationClock } from "./useReservationClock";

/** Lists what buyers have ordered in the catalog or asked for in the customers' form, to be charged or turned down. */
export function CatalogInboxDialog({ onClose }: { onClose: () => void }) {
  const stores = usePosStores();
  const isOnline = usePosShell(({ settings }) => settings.isOnline);
  const seesCatalogOrders = usePosShell(({ settings }) => settings.seesCatalogOrders);
  const rows = useInboxRows();
  const { isRefreshing, refreshCatalogInbox } = useInboxRefresh();
  // Each way of closing has to go through here, the deletion's too: a highlight left in the store
  // would mark the same order when the inbox is opened next.
  const close = () => {
    stores.sale.setState({ highlightedCatalogOrderId: "" });
    onClose();
  };
  const deletion = useInboxDeletion({ rows, close });
  // The buttons here only name the window to open; `InboxDeletionDialogs` gets the same `deletion`
  // object and shows it.
  const { setOpenWindow, isDeletingAll, deletedOrders } = deletion;
  const deletedList: MenuEntry = {
    label: "Ver borrados",
    icon: History,
    count: deletedOrders.length,
    open: () => setOpenWindow("deleted"),
  };
  // The layer priorities rise with what lies on top: 900 for this dialog, 910 for its menu, and
  // 930 for the question whether to combine an order with the cart.
  return (
    <QuorviModal
      isOpen
      onClose={close}
      closeOnBackdrop={false}
      title="Pedidos por catalogo y formulario"
      maxWidth="sm:max-w-xl"
      backLayerId="pos:catalog-orders"
      backLayerLabel="Pedidos por catalogo"
      backLayerPriority={900}
    >
      <div className="mb-3 flex gap-2">
        <QuorviSecondaryButton
          icon={Trash2}
          loading={isDeletingAll}
          disabled={rows.length === 0}
          onClick={() => setOpenWindow("delete-all")}
          className="flex-1 max-sm:px-2"
        >
          Borrar todo
        </QuorviSecondaryButton>
        {seesCatalogOrders && (
          <QuorviSecondaryButton
            icon={RefreshCw}
            loading={isRefreshing}
            disabled={!isOnline}
            onClick={() => refreshCatalogInbox()}
            className="flex-1 max-sm:px-2"
          >
            Actualizar
          </QuorviSecondaryButton>
        )}
        <OverlayMenu
          layer={{ id: "pos:catalog-orders:options", priority: 910 }}
          label="Mas opciones de pedidos por catalogo"
          button={<EllipsisVertical size={18} aria-hidden />}
          className="grid size-11 shrink-0 place-items-center rounded-control border border-line bg-surface hover:border-ink"
        >
          {(closeMenu) => <MenuEntries entries={[deletedList]} onClose={closeMenu} />}
        </OverlayMenu>
      </div>
      {rows.length > 0 ? (
        <InboxRows rows={rows} onDelete={deletion.deleteOrder} />
      ) : (
        <EmptyPlace text={describeEmptyInbox({ seesCatalogOrders, isOnline, isRefreshing })} />
      )}
      <InboxDeletionDialogs
        deletion={deletion}
        onLoad={(order) => loadCatalogOrderIntoCart(stores, order, { fromDeletedHistory: true })}
      />
      <CatalogOrderQuestions />
    </QuorviModal>
  );
}

/** A device keeps no buyers' orders: without a network, and until the cloud has answered, it doesn't know of any. */
function describeEmptyInbox(inbox: { seesCatalogOrders: boolean; isOnline: boolean; isRefreshing: boolean }): string {
  const { seesCatalogOrders, isOnline, isRefreshing } = inbox;
  // Comes first because a network wouldn't help this profile: offline or not, they have to ask an
  // administrator.
  if (!seesCatalogOrders) {
    return "Tu perfil no ve los pedidos del catálogo. Un administrador lo permite con «Gestionar pedidos».";
  }
  // Checked before the refresh, so that nobody reads that orders are being looked for while there
  // is no connection.
  if (!isOnline) return "Sin conexión. Los pedidos aparecen aquí cuando vuelva.";
  return isRefreshing ? "Buscando pedidos..." : "No hay pedidos nuevos desde el catalogo o formulario.";
}

interface InboxRowsProps {
  rows: readonly StoreRow[];
  onDelete: (order: StoreRow) => Promise<void>;
}

function InboxRows({ rows, onDelete }: InboxRowsProps) {
  const stores = usePosStores();
  const highlighted = usePosSale(({ highlightedCatalogOrderId }) => highlightedCatalogOrderId);
  // One clock for the whole list, so that all rows are measured against the same moment.
  const nowMs = useReservationClock(rows);
  // Holds one id, or an empty string while none is being confirmed. Every row gets it, so a row
  // can also tell that another one is busy.
  const [confirmingId, setConfirmingId] = useState("");
  // Until the list has settled after a change of its ids, it takes no taps: when "o1,o2" becomes
  // "o2", the second row moves up, and a tap meant for the first would hit it. The ids are joined
  // into a string because a new array at each render would look like a change every time.
  const isSettled = useIsSettled(rows.map(({ id }) => id).join());
  // Runs only once the question of `askToConfirmTransfer` is answered, so the row isn't shown as
  // busy while somebody is still deciding.
  const confirm = async (order: StoreRow) => {
    setConfirmingId(order.id);
    await confirmCatalogTransfer(stores, order);
    setConfirmingId("");
  };
  // The highlight may hold any of the three, depending on what was known of the order. An empty
  // highlight is ruled out below, or it would match an order whose number is an empty string.
  const isNamed = ({ id, orderId, orderNumber }: StoreRow) => [id, orderId, orderNumber].includes(highlighted);
  return (
    <ul className={`flex flex-col gap-3 ${isSettled ? "" : "pointer-events-none"}`}>
      {rows.map((order) => (
        <InboxRow
          key={order.id}
          order={order}
          nowMs={nowMs}
          isHighlighted={highlighted !== "" && isNamed(order)}
          rowCount={rows.length}
          confirmingId={confirmingId}
          onConfirm={(confirmed) => askToConfirmTransfer(stores, confirmed, () => confirm(confirmed))}
          onDelete={onDelete}
        />
      ))}
    </ul>
  );
}
