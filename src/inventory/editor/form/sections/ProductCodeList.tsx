import { ScanBarcode } from "lucide-react";
import { getProductBarcodeEntries } from "../../../../core/rules/productCodes";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { countUncodedUnits } from "../../../../goods/model/productStock";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import type { SectionProps } from "../../editorState";
import { type CodedForm, countUnitsByCode, hideCodesAtZero, removeCode, setCodeQuantity } from "../../productCodes";
import { CodeList } from "../CodeList";
import type { FormStore } from "../formStore";

interface ProductCodeListProps extends SectionProps, Pick<FormStore, "showNotification"> {
  opened: InventoryProduct | null;
  scan: () => void;
}

/** Lists the codes of a product that has several. */
export function ProductCodeList({ form, change, opened, scan, showNotification }: ProductCodeListProps) {
  const hasCodeAtZero = getProductBarcodeEntries(form).some(({ quantity }) => quantity <= 0);
  const changeCodes = (codes: Pick<CodedForm, "barcodes">) => change(countUnitsByCode(form, codes, opened));
  const hideAtZero = () => {
    changeCodes(hideCodesAtZero(form));
    showNotification("Códigos en cero ocultados para este producto");
  };
  return (
    <CodeList
      title="Códigos del producto"
      totalLabel="Stock total por códigos:"
      barcodes={form.barcodes}
      uncodedUnits={countUncodedUnits(opened, { barcodes: form.barcodes })}
      onQuantity={(code, quantity) => changeCodes(setCodeQuantity(form, code, quantity))}
      onRemove={(code) => changeCodes(removeCode(form, code))}
    >
      {form.variants.length > 0 && (
        <p className="mb-2 text-small text-warn">
          Los códigos multiples no se pueden guardar junto con variables en esta version segura.
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        <QuorviSecondaryButton icon={ScanBarcode} onClick={scan}>
          Escanear otro
        </QuorviSecondaryButton>
        {hasCodeAtZero && <QuorviSecondaryButton onClick={hideAtZero}>Ocultar en 0</QuorviSecondaryButton>}
      </div>
    </CodeList>
  );
}
