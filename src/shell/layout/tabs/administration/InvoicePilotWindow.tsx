import { AdminWindow } from "../../../../admin/AdminWindow";
import type { AdminWindowProps } from "../../../../admin/adminSections";
import { ElectronicInvoicePilotForm } from "../../../../integrations/electronicInvoice/ElectronicInvoicePilotForm";
import { useOpenStore } from "../../../state/openStore";

export default function InvoicePilotWindow({ onClose }: AdminWindowProps) {
  const { store } = useOpenStore();
  return (
    <AdminWindow
      id="electronic-invoice-pilot"
      title="PRUEBAS FACTURA ELECTRONICA"
      onClose={onClose}
      backLayerPriority={1_000}
    >
      <ElectronicInvoicePilotForm key={store?.id} storeName={store?.name ?? ""} />
    </AdminWindow>
  );
}
