/*
 * Lays out the form for the product held in the store's `itemEditing`. The fields get the panel
 * and a field name, and read and write that product through the store, so this component passes no
 * values down. Submitting and closing likewise hand over just the panel. The component itself
 * selects three facts from the store, which decide the wording, whether saving is possible and
 * whether the manual share is asked for.
 */
import { useStore } from "zustand";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { ImportPanel } from "./importPanel";
import { BoxFields } from "./item/BoxFields";
import { ItemDollars, ItemLongText, ItemNumber, ItemText } from "./item/itemFields";
import { PhotoField } from "./item/PhotoField";
import { closeImportItemEditor, isNewItem, saveImportItem } from "./itemActions";

/** Edits one product of the import. Its changes count once they are saved. */
export function ItemEditor({ panel }: { panel: ImportPanel }) {
  // Also true when no product is being edited, which keeps `isNewItem` from being called without a
  // draft. The result changes only the title and the submit label.
  const isNew = useStore(panel.store, ({ draft, itemEditing }) => !itemEditing || isNewItem(draft, itemEditing.draft));
  // Undefined without a product, which counts as not waiting. While it is true the form can't be
  // submitted, so the product isn't saved ahead of its photo.
  const isPhotoAwaited = useStore(panel.store, ({ itemEditing }) => itemEditing?.isPhotoAwaited);
  // A new import starts with "fob_value", so the percentage field is hidden at first. Hiding it
  // doesn't clear `manualAllocationPercent` in the product's draft.
  const isSharedByHand = useStore(panel.store, ({ draft }) => draft.costs.allocationMethod === "manual");
  return (
    <FormDialog
      tellsFaults
      mobileFull
      closeOnBackdrop={false}
      title={isNew ? "Agregar producto" : "Editar producto"}
      maxWidth="sm:max-w-3xl"
      backLayerId="imports:item"
      backLayerPriority={890}
      submitLabel={isNew ? "Guardar" : "Guardar cambios"}
      canSubmit={!isPhotoAwaited}
      onSubmit={() => saveImportItem(panel)}
      onClose={() => closeImportItemEditor(panel)}
    >
      <PhotoField panel={panel} />
      <ItemText panel={panel} field="name" required label="Producto" placeholder="Nombre del producto" />
      <div className="quorvi-field-row grid grid-cols-2 gap-4 sm:grid-cols-3">
        <ItemNumber panel={panel} field="quantity" label="Cantidad" placeholder="1" />
        <ItemDollars panel={panel} field="unitPriceUsd" label="USD unidad" />
        <ItemNumber panel={panel} field="salePriceCop" label="Precio venta COP" />
        <ItemDollars panel={panel} field="internalChinaFreightUsd" label="Flete interno China USD" />
        <ItemNumber panel={panel} field="productSpecificCostsCop" label="Costos propios COP" />
        {isSharedByHand && (
          <ItemNumber allowDecimal panel={panel} field="manualAllocationPercent" label="Porcentaje de reparto" />
        )}
      </div>
      <BoxFields panel={panel} />
      <div className="grid gap-4 sm:grid-cols-2">
        <ItemText panel={panel} field="supplierName" label="Proveedor/fábrica" />
        <ItemText panel={panel} field="factoryContact" label="Contacto fábrica" />
        <ItemText panel={panel} field="factoryAddress" label="Dirección fábrica" />
        <ItemText panel={panel} field="supplierLink" label="Link proveedor" />
        <ItemText panel={panel} field="supplierSku" label="SKU proveedor" />
      </div>
      <ItemLongText panel={panel} field="description" label="Descripción" rows={3} />
      <ItemLongText panel={panel} field="technicalSpecs" label="Características técnicas" rows={3} />
      <ItemLongText panel={panel} field="notes" label="Observaciones logísticas" rows={2} />
    </FormDialog>
  );
}
