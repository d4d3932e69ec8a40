/*
 * Collects what to copy from another store in a single request object and hands it to
 * importFromOtherStore on submit. The controls patch that object, and the product picker appears
 * when inventory is imported and personalized. After a successful import the store's devices are
 * informed, the user is notified and the dialog closes, in that order. After a failure it stays
 * open with the choices intact.
 */
import { useState } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { runWithBusyIndicator } from "../../core/runtime/busyIndicator";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { QuorviCheckbox, QuorviSwitch } from "../../ui/controls/QuorviToggles";
import type { ShowNotification } from "../../ui/feedback/notification";
import { FormDialog } from "../../ui/modal/FormDialog";
import { importFromOtherStore, type StoreImportRequest } from "./importStore";
import { ProductPicker } from "./ProductPicker";

export interface StoreImportServices {
  /** Informs the store's devices that it has more records now. */
  onStoreFilled: (storeId: string) => void;
  showNotification: ShowNotification;
}

interface StoreImportDialogProps extends StoreImportServices {
  targetStoreId: string;
  /** The other active stores of the account. */
  sources: readonly StoreRecord[];
  /**
   * Called when the dialog is dismissed and also after a successful import, so it can't be taken
   * as a sign that something was copied.
   */
  onClose: () => void;
}

/** Offers to copy products and customers of another store into a new one. */
export function StoreImportDialog({ targetStoreId, sources, onClose, ...services }: StoreImportDialogProps) {
  // The initial values are read on mount only, so a later change of targetStoreId or sources
  // doesn't reach the request. All switches start off, and submitting stays disabled until
  // customers or inventory is chosen.
  const [request, setRequest] = useState<StoreImportRequest>({
    targetStoreId,
    sourceStoreId: sources[0]?.id ?? "",
    importInventory: false,
    importStock: false,
    importCustomers: false,
    personalizeInventory: false,
    selectedProductIds: new Set(),
  });
  // Builds on the current request rather than the rendered one, so two patches in the same event
  // both survive. Choosing another source also patches in an empty selection, because the picked
  // ids belong to the previous store's products. Switching inventory off hides its options but
  // keeps their values for when it is switched on again.
  const change = (patch: Partial<StoreImportRequest>) => setRequest((current) => ({ ...current, ...patch }));

  const importRecords = async () => {
    // Without a source store there is nothing to copy, so submitting acts like skipping.
    if (!request.sourceStoreId) return onClose();
    try {
      await runWithBusyIndicator("Importando información...", () => importFromOtherStore(request));
      // Has to wait for the import: informed earlier, the devices could look for records that
      // aren't there yet.
      services.onStoreFilled(targetStoreId);
      services.showNotification("Importacion completada");
      onClose();
    } catch (error) {
      // The cause goes to the console, while the user gets a general message. onClose isn't called
      // here, so the same request can be submitted again.
      console.warn("Store import failed:", error);
      services.showNotification("No se pudo importar la información", "error");
    }
  };

  return (
    <FormDialog
      title="Importar desde otra tienda"
      backLayerId="admin:store-import"
      backLayerPriority={930}
      cancelLabel="Omitir"
      submitLabel="Importar"
      canSubmit={request.importInventory || request.importCustomers}
      onClose={onClose}
      onSubmit={importRecords}
    >
      <p className="text-muted">Selecciona que información quieres copiar a la nueva tienda.</p>
      <div className="flex flex-col gap-1.5">
        <span className="font-medium text-small">Tienda origen</span>
        <QuorviSelect
          value={request.sourceStoreId}
          options={sources.map(({ id, name }) => ({ value: id, label: name || "Tienda" }))}
          ariaLabel="Tienda origen"
          modalTitle="Tienda origen"
          onChange={(sourceStoreId) => change({ sourceStoreId, selectedProductIds: new Set() })}
        />
      </div>
      <QuorviSwitch
        label="Importar clientes"
        checked={request.importCustomers}
        onChange={({ target }) => change({ importCustomers: target.checked })}
      />
      <QuorviSwitch
        label="Importar inventario"
        checked={request.importInventory}
        onChange={({ target }) => change({ importInventory: target.checked })}
      />
      {request.importInventory && (
        <>
          <QuorviCheckbox
            label="Copiar también las existencias"
            checked={request.importStock}
            onChange={({ target }) => change({ importStock: target.checked })}
          />
          <QuorviCheckbox
            label="Personalizar productos"
            checked={request.personalizeInventory}
            onChange={({ target }) => change({ personalizeInventory: target.checked })}
          />
        </>
      )}
      {request.importInventory && request.personalizeInventory && (
        <ProductPicker
          key={request.sourceStoreId}
          storeId={request.sourceStoreId}
          selectedIds={request.selectedProductIds}
          onChange={(selectedProductIds) => change({ selectedProductIds })}
        />
      )}
    </FormDialog>
  );
}
