/*
 * Asks for a reason before a sale is voided, and passes it to the cancellation with the drawer
 * that gives the money back. The drawer is found from the shifts, the settings and the payments of
 * the sale, and one hook supplies both the field on show and the id that is sent. While the
 * cancellation runs the dialog can't be closed, and it closes by itself only after a success.
 */
import { useState } from "react";
import { DrawerField } from "../../finance/drawer/DrawerField";
import { listSalePayments } from "../../finance/drawer/payments";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { FormDialog } from "../../ui/modal/FormDialog";
import { cancelSale } from "../commit/corrections/saleCancellation";
import { findGivingDrawer } from "../register/givingDrawer";
import { useGivingDrawer } from "../register/useGivingDrawer";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import type { TodayTransaction } from "./todayTransactions";

/** Why a sale is voided is asked each time. What fails leaves the reason as it was written. */
export function VoidSaleDialog({ sale, onClose }: { sale: TodayTransaction; onClose: () => void }) {
  const stores = usePosStores();
  const settings = usePosShell((shell) => shell.settings);
  const shifts = usePosShell(({ data }) => data.shifts);
  const drawer = useGivingDrawer(findGivingDrawer({ data: { shifts }, settings }, listSalePayments(sale)));
  const { restaurantMode } = settings;
  const [justification, setJustification] = useState("");
  // True from the submit until the cancellation has answered. It shows the form as saving and
  // makes `onClose` do nothing, so the dialog can't vanish before the outcome is known.
  const [isVoiding, setIsVoiding] = useState(false);
  const voidSale = async () => {
    setIsVoiding(true);
    const isVoided = await cancelSale(stores, sale, justification, drawer.giverId);
    // Reset before the outcome is looked at, because both outcomes need it: after a refusal the
    // dialog stays, and must be possible to close or send again.
    setIsVoiding(false);
    if (isVoided) onClose();
  };
  return (
    <FormDialog
      tellsFaults
      onClose={() => !isVoiding && onClose()}
      onSubmit={voidSale}
      submitLabel="Anular"
      isDangerous
      isSaving={isVoiding}
      title={restaurantMode ? "Anular cobro directo" : "Anular transacción"}
      backLayerId="pos:sale-cancel"
      backLayerLabel={restaurantMode ? "Anular cobro" : "Anular transacción"}
      backLayerPriority={940}
    >
      <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">
        {restaurantMode
          ? "La anulación restaurará la disponibilidad cuando existan datos suficientes y quedará registrada en auditoría."
          : "Esta anulación restaurará stock cuando la venta tenga datos suficientes y quedará registrada en auditoría."}
      </p>
      <DrawerField {...drawer.field} />
      <QuorviTextArea
        required
        autoFocus
        id="pos-void-reason"
        label="Justificacion obligatoria"
        rows={4}
        placeholder={
          restaurantMode
            ? "Ej.: cobro duplicado o corrección solicitada por el comensal"
            : "Ej.: cliente solicitó reverso o hubo un error de registro"
        }
        value={justification}
        onChange={({ target }) => setJustification(target.value)}
      />
    </FormDialog>
  );
}
