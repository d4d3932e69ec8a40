import { useState } from "react";
import { QuorviTextArea } from "../../ui/controls/QuorviFields";
import { FormDialog } from "../../ui/modal/FormDialog";
import { cancelSale } from "../commit/saleCancellation";
import { usePosShell, usePosStores } from "../state/PosSaleProvider";
import type { TodayTransaction } from "./todayTransactions";

/** Why a sale is voided is asked each time. What fails leaves the reason as it was written. */
export function VoidSaleDialog({ sale, onClose }: { sale: TodayTransaction; onClose: () => void }) {
  const stores = usePosStores();
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const [justification, setJustification] = useState("");
  const [isVoiding, setIsVoiding] = useState(false);
  const voidSale = async () => {
    setIsVoiding(true);
    const isVoided = await cancelSale(stores, sale, justification);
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
