import { accountDoc } from "../../core/backend/accountPaths";
import { deleteNow } from "../../core/backend/writeNow";
import { formatPercent } from "../../core/rules/money";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { type DiscountRequest, listOwnDiscountRequests } from "../cart/discounts/discountRequest";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import { formatMoment } from "./formatMoment";
import { loadApprovedDiscountRequest } from "./loadApprovedDiscountRequest";

/** The discounts that a cashier has asked for: what was approved is sold from here. */
export function PendingApprovalsDialog({ onClose }: { onClose: () => void }) {
  const { restaurantMode, selectedProfile } = usePosShell(({ settings }) => settings);
  const discountRequests = usePosShell(({ data }) => data.discountRequests);
  const requests = listOwnDiscountRequests(discountRequests, selectedProfile);
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={restaurantMode ? "Autorizaciones pendientes" : "Ventas en espera de aprobación"}
      backLayerId="pos:pending-sales"
      backLayerLabel={restaurantMode ? "Autorizaciones" : "Ventas en espera"}
      backLayerPriority={900}
    >
      {requests.length === 0 && <EmptyPlace text="No hay solicitudes pendientes." />}
      <ul className="flex flex-col gap-3">
        {requests.map((request) => (
          <RequestRow key={request.id} request={request} />
        ))}
      </ul>
    </QuorviModal>
  );
}

function RequestRow({ request }: { request: DiscountRequest }) {
  const stores = usePosStores();
  const { restaurantMode, isOnline, inventoryEnabled } = usePosShell(({ settings }) => settings);
  const { id, status, cartItems, date, customerName, approvedBy } = request;
  const isApproved = status === "approved";
  const [thing, who, nobody] = restaurantMode
    ? ["ítem", "Comensal", "Comensal general"]
    : ["producto", "Cliente", "Cliente final"];
  const discard = async () => {
    await deleteNow(accountDoc("discount_requests", id));
    stores.shell.getState().actions.onCloudRecordDeleted("discount_requests", id);
    if (stores.sale.getState().loadedDiscountRequestId !== id) return;
    stores.sale.setState({ loadedDiscountRequestId: "", cartAsLoaded: null });
  };
  return (
    <li className="flex flex-col gap-3 rounded-card border border-line p-3 sm:p-4">
      <div className="text-small">
        <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
          <p className="font-semibold">
            {cartItems.length} {cartItems.length === 1 ? thing : `${thing}s`}
          </p>
          <QuorviStatusBadge {...describeStatus(request)} />
        </div>
        <p className="text-muted">{formatMoment(date)}</p>
        <p className="break-words">
          {who}: {customerName || nobody}
        </p>
        {isApproved && <p>Autoriza: {approvedBy}</p>}
      </div>
      <div className="flex gap-2 *:flex-auto">
        {/* Without an inventory there is no cart to sell it from. */}
        {isApproved && inventoryEnabled && (
          <QuorviPrimaryButton
            onClick={() => loadApprovedDiscountRequest(stores, request)}
            className="bg-good text-app"
          >
            {restaurantMode ? "Aplicar al pedido" : "Cargar venta al carrito"}
          </QuorviPrimaryButton>
        )}
        {/* Only the cloud can take it away from the administrators. */}
        <QuorviSecondaryButton disabled={!isOnline} onClick={() => discard().catch(() => {})}>
          {status === "pending" ? "Cancelar solicitud" : "Descartar"}
        </QuorviSecondaryButton>
      </div>
    </li>
  );
}

function describeStatus({ status, approvedDiscount = 0 }: DiscountRequest) {
  const approved = { label: `Aprobado (${formatPercent(approvedDiscount)})`, state: "approved" } as const;
  if (status === "approved") return approved;
  return status === "rejected"
    ? ({ label: "Rechazado", state: "rejected" } as const)
    : ({ label: "Esperando Autorización", state: "pending" } as const);
}
