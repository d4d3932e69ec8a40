/*
 * Asks for the price of the guide for a replacement parcel and books it as a cost. The order in
 * the sale store opens the dialog, and clearing it closes the dialog. Users who keep the books get
 * a price field whose value is turned into finance records and saved; others only read that
 * somebody else has to note it.
 */
import { useState } from "react";
import { getCloudTime } from "../../core/backend/cloudTime";
import { generateShortId } from "../../core/rules/codes";
import { GuideCostField } from "../../finance/guideCost/GuideCostField";
import {
  buildGuideCost,
  createGuideCostForm,
  findGuidePayer,
  keepsBooks,
  readGuideCost,
} from "../../finance/guideCost/guideCost";
import type { OrderRecord } from "../../sales/records/saleRecords";
import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import { usePosSale, usePosShell, usePosStores } from "../state/PosSaleProvider";

/** After another size for a parcel that had left: the store sends it by itself, and pays for that. */
export function SecondParcelDialog() {
  const order = usePosSale(({ secondParcel }) => secondParcel);
  return order && <Question key={order.id} order={order} />;
}

function Question({ order }: { order: OrderRecord }) {
  const { sale, shell } = usePosStores();
  // Made once for each question and kept over retries, so that records sent again after a failure
  // carry the same ids.
  const [id] = useState(generateShortId);
  const [cost, setCost] = useState(() => createGuideCostForm({ ...order }));
  // Found from the order and the store's settings, so the field and the saved records name the
  // same wallet.
  const walletId = usePosShell(({ settings }) => findGuidePayer({ ...order }, settings));
  const mayNoteCost = usePosShell(({ settings }) => keepsBooks(settings.selectedProfile));
  const close = () => sale.setState({ secondParcel: null });
  const save = async () => {
    // Without the right to keep books, "Listo" only closes the dialog, before anything is built or
    // sent.
    if (!mayNoteCost) return close();
    const { settings, actions } = shell.getState();
    const { activeStoreId: storeId, selectedProfile: profile } = settings;
    const note = `Guía del segundo paquete de ${order.orderNumber}`;
    const amount = readGuideCost(cost);
    const records = buildGuideCost({ id, amount, walletId, note, storeId, now: getCloudTime(), profile });
    try {
      // The records are saved one after the other, and a failure stops the rest. The dialog then
      // stays open with the price entered, and the next try sends them all from the first one on.
      // It closes only after the last is saved.
      for (const record of records) await actions.onPersistFinance(record);
      close();
    } catch {
      actions.showNotification("No se pudo guardar el precio de la guía. Intenta de nuevo.", "error");
    }
  };
  return (
    <SavingFormDialog
      tellsFaults
      title="Falta enviar el cambio"
      submitLabel="Listo"
      // Closed without "Listo", it writes nothing: a stray tap must not do that, and the button says what it means.
      closeOnBackdrop={false}
      cancelLabel={mayNoteCost ? "Sin guía" : ""}
      backLayerId="pos:second-parcel"
      backLayerPriority={940}
      save={save}
      onClose={close}
    >
      <p>
        El paquete del pedido <span className="tabular-nums">#{order.orderNumber}</span> ya salió. Haz la guía del
        segundo paquete en el portal de la transportadora.
      </p>
      {mayNoteCost ? (
        <GuideCostField value={cost} walletId={walletId} onChange={setCost} />
      ) : (
        <p>Pide que anoten en Finanzas lo que cueste.</p>
      )}
    </SavingFormDialog>
  );
}
