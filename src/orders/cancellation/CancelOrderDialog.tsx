/*
 * Asks why an order is cancelled and warns about what the cancellation leaves for people to do:
 * money to return, a guide to void, goods that may be lost. On each render it finds the current
 * record behind the entry and derives the warnings and questions from that, so they follow changes
 * made while the dialog is open. The answers are kept in state and go together to `cancelOrder`,
 * whose result decides whether the dialog closes. The helpers at the end work out the amounts and
 * conditions that the texts depend on.
 */
import { useMemo, useState } from "react";
import { isInClosedBooks } from "../../core/rules/closedBooks";
import { toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { formatMoney } from "../../core/rules/money";
import { isVoid } from "../../core/rules/orderState";
import type { StoreRow } from "../../core/rules/storeRow";
import { getLayawayPaidAmount } from "../../customers/credit/layawayTotalEdit";
import { DrawerField } from "../../finance/drawer/DrawerField";
import { GuideCostField } from "../../finance/guideCost/GuideCostField";
import { createGuideCostForm, findGuidePayer, readGuideCost } from "../../finance/guideCost/guideCost";
import { useGivingDrawer } from "../../pos/register/useGivingDrawer";
import { hasEnvios99GuideCreated } from "../../sales/parcel/envios99Guide";
import { getOrderCustomerName } from "../../sales/records/orderCustomer";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import { isOrderDispatched, orderHasShipping } from "../../sales/records/orderStatus";
import { isWorkUntouched, takesSupplies } from "../../sales/voiding/madeToOrderGoods";
import { buildCancellationPlan, findRelatedLayaway, findRelatedSale } from "../../sales/voiding/voidPlan";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { FormDialog } from "../../ui/modal/FormDialog";
import { getCustomersPayments } from "../money/orderMoney";
import { mayBeCollected } from "./cancellationRecords";
import { type CancellationShell, listStoreSales } from "./cancellationShell";
import { cancelOrder, mayNoteGuideCost } from "./cancelOrder";
import { findRefundingTurn, getCashOfClosedSale } from "./closedYearRefund";
import { findCurrentEntry } from "./currentRecords";
import { findDrawerOfDeal } from "./dealDrawer";

interface CancelOrderDialogProps {
  /**
   * Can be older than the stored record. What is shown is taken from the current one, while
   * `cancelOrder` gets this entry.
   */
  entry: OrderListEntry;
  shell: CancellationShell;
  onClose: () => void;
}

/** Why an order is cancelled is asked each time. What fails leaves the reason as it was written. */
export function CancelOrderDialog({ entry, shell, onClose }: CancelOrderDialogProps) {
  const [reason, setReason] = useState("");
  const [isGuideVoidedByHand, setIsGuideVoidedByHand] = useState(false);
  const [isCollected, setIsCollected] = useState(false);
  const [isCancelling, setIsCancelling] = useState(false);
  const current = findCurrentEntry(shell, entry);
  // The initial value is computed once. A later change of the record doesn't overwrite what the
  // person has ticked.
  const [areSuppliesUnused, setAreSuppliesUnused] = useState(() => isWorkUntouched(current));
  const hasGuide = hasEnvios99GuideCreated(current);
  // Filled from the record at the first render and then left to the person, even while the field
  // is hidden.
  const [guideCost, setGuideCost] = useState(() => createGuideCostForm(current));
  const asksForCollection = mayBeCollected(current);
  // A store has tens of thousands of sales, and the reason is typed letter by letter.
  const sale = useMemo(() => findRelatedSale(entry, listStoreSales(shell)), [entry, shell]);
  // The search for the deal's drawer runs again when the shop or the entry changes, not with each
  // typed letter. The chosen giver is used twice: for the warning about a short count and for the
  // cancellation itself.
  const drawer = useGivingDrawer(
    useMemo(() => findDrawerOfDeal(shell, findCurrentEntry(shell, entry)), [shell, entry]),
  );
  const paid = getMoneyToReturn(current, sale, shell);
  // Whoever was paid for a parcel has taken its guide's price out of that money.
  const isGuideLost = hasGuide && isOrderDispatched(current) && !(asksForCollection && isCollected);
  // Where the price is lost but this profile may not note it, a paragraph asks to have somebody
  // else do so.
  const asksForGuideCost = isGuideLost && mayNoteGuideCost(current, shell);
  // Covers a guide whose creation was never confirmed. It excludes `hasGuide`, so the two notices
  // about guides don't appear together.
  const mayHaveGuide = !hasGuide && toFields(getEnvios99Shipment(current)).requiresProviderCheck === true;
  const cancel = async () => {
    // A second press while the first is under way does nothing. The state also blocks closing, so
    // the outcome is seen in the dialog.
    if (isCancelling) return;
    setIsCancelling(true);
    // The price counts only while its field is shown. If the form holds 9,500 and the person then
    // ticks that the carrier has collected, the field disappears and 0 is passed on.
    const isOver = await cancelOrder(shell, {
      entry,
      reason,
      isGuideVoidedByHand,
      isCollected,
      areSuppliesUnused,
      guideCost: asksForGuideCost ? readGuideCost(guideCost) : 0,
      giverId: drawer.giverId,
    });
    setIsCancelling(false);
    // A `false` keeps the dialog open with all answers. A `true` means there is nothing left to do
    // here, which also covers an order that can't be cancelled until its delivery has
    // synchronized.
    if (isOver) onClose();
  };
  return (
    <FormDialog
      tellsFaults
      title="Anular pedido"
      onClose={() => !isCancelling && onClose()}
      onSubmit={cancel}
      submitLabel="Anular"
      isDangerous
      isSaving={isCancelling}
      backLayerId="orders:cancel"
      backLayerLabel="Anular pedido"
      backLayerPriority={950}
    >
      <p>El pedido quedará anulado, visible en el filtro Anulados y con auditoría del perfil que lo realiza.</p>
      {mayBeLost(current, shell) && <p>Si se perdió, descuenta sus productos en Inventario.</p>}
      {paid > 0 && (
        <div className="flex flex-col gap-2 rounded-control bg-warn-ground px-3 py-2 text-warn">
          <strong>Hay dinero por devolver</strong>
          <p>
            {getOrderCustomerName(current) || "El cliente"} ya pagó {formatMoney(paid)}. Devuélvele ese dinero: anular
            el pedido no lo envía.
          </p>
          <p>Si la tienda se queda con una parte, anótala con «Ingresar» en Finanzas.</p>
          {isInClosedBooks(current, shell.settings.financesClosedAt) && (
            <p>
              El año de este pedido ya está cerrado: anota la devolución en Finanzas.
              {isMissedInDrawer(current, shell, drawer.giverId) &&
                " Si sale de una caja, su cierre la mostrará como faltante."}
            </p>
          )}
        </div>
      )}
      {takesSupplies(current) && (
        <QuorviCheckbox
          label="Los ingredientes no se usaron"
          checked={areSuppliesUnused}
          onChange={({ target }) => setAreSuppliesUnused(target.checked)}
        />
      )}
      {asksForCollection && (
        <QuorviCheckbox
          label={`${hasGuide ? "La transportadora" : "Quien lo llevó"} ya cobró este pedido`}
          checked={isCollected}
          onChange={({ target }) => setIsCollected(target.checked)}
        />
      )}
      {asksForCollection && isCollected && <p>Anota en Finanzas el dinero que le devuelvas al comprador.</p>}
      {toFields(current.marketplace).provider === "mercadolibre" && (
        <div className="flex flex-col gap-2 rounded-control bg-warn-ground px-3 py-2 text-warn">
          <strong>Cancela también la venta en Mercado Libre</strong>
          <p>
            Anular el pedido aquí no la cancela allá: {getOrderCustomerName(current) || "El cliente"} seguirá esperando
            su compra o su dinero.
          </p>
        </div>
      )}
      {hasGuide && (
        <div className="flex flex-col gap-2 rounded-control bg-warn-ground px-3 py-2 text-warn">
          <strong>Guía 99Envios asociada</strong>
          <p>
            Anular el pedido aquí no anula la guía. Anúlala tú en el portal de 99Envios; el pedido queda marcado para
            que no se te olvide.
          </p>
          {isGuideLost &&
            (asksForGuideCost ? (
              <GuideCostField
                value={guideCost}
                walletId={findGuidePayer(current, shell.settings)}
                onChange={setGuideCost}
              />
            ) : (
              <p>
                El paquete ya salió. Si su guía no se puede anular, pide que anoten en Finanzas lo que costó: este
                pedido deja de contarlo.
              </p>
            ))}
          <QuorviCheckbox
            label="Entiendo que debo anular esta guía manualmente en 99Envios antes de cerrar la operación."
            checked={isGuideVoidedByHand}
            onChange={({ target }) => setIsGuideVoidedByHand(target.checked)}
          />
        </div>
      )}
      {mayHaveGuide && (
        <div className="flex flex-col gap-2 rounded-control bg-warn-ground px-3 py-2 text-warn">
          <strong>Guía pendiente de confirmación</strong>
          <p>99Envíos pudo haber creado la guía de este pedido. Revisa el portal y, si existe, anúlala allí.</p>
        </div>
      )}
      <DrawerField {...drawer.field} />
      <QuorviTextArea
        required
        autoFocus
        id="order-cancel-reason"
        label="Justificación obligatoria"
        rows={3}
        placeholder="Ej: error de registro, cliente canceló..."
        value={reason}
        onChange={({ target }) => setReason(target.value)}
      />
    </FormDialog>
  );
}

/** Whether a parcel has left whose goods the stock gets back, as if it had returned. */
function mayBeLost(entry: OrderListEntry, { data }: CancellationShell): boolean {
  // Both conditions are needed: an order can count as dispatched without having any shipping.
  const isParcel = isOrderDispatched(entry) && orderHasShipping(entry);
  // The plan is built without sales, so a voided or unloaded one has no say in the result. An
  // order whose plan restores no items needs no advice about lost goods.
  return isParcel && buildCancellationPlan(entry, { sales: [], layaways: data.layaways }).itemsToRestore.length > 0;
}

/** Whether the count of a drawer will lack what goes back, since nothing tells it of that. */
const isMissedInDrawer = (order: OrderListEntry, { data, settings }: CancellationShell, giverId: string): boolean =>
  settings.cashierMode && getCashOfClosedSale(order) > 0 && !findRefundingTurn(order, data.shifts, settings, giverId);

/**
 * A sale over the counter that is voided here was mostly a mistake, and nobody waits for its money. An order can say less
 * than its sale has brought in: whoever sells can add one that names a colleague's sale.
 */
function getMoneyToReturn(entry: OrderListEntry, sale: StoreRow | null, { data }: CancellationShell): number {
  // The credit record comes first because it holds the payments made since the order was placed:
  // with 50,000 there and 30,000 on the order, 50,000 is returned. A void credit is passed over.
  const layaway = findRelatedLayaway(entry, data.layaways);
  if (layaway && !isVoid(layaway)) {
    // Picks out the three amounts, so the paid sum is worked out from the credit's own figures and
    // no other field of the record.
    const { total, paidAmount, remainingBalance } = layaway;
    return getLayawayPaidAmount({ total, paidAmount, remainingBalance });
  }
  if (entry.sourceType === "sale") return 0;
  // The sale gets its own id as `saleId`, the field by which an order names its sale, so one
  // function can read both. A void sale counts as 0.
  const brought = sale && !isVoid(sale) ? getCustomersPayments({ ...sale, saleId: sale.id }) : 0;
  // Order and sale describe the same money, so the larger figure is taken and not the sum: 200,000
  // and 5,000 give 200,000.
  return Math.max(brought, getCustomersPayments(entry));
}
