import { LabelledField } from "../../../../ui/controls/LabelledField";
import { QuorviNumberField } from "../../../../ui/controls/QuorviNumberField";
import type { SupplierPurchaseLineError } from "../../../purchaseLines";
import { PurchaseItemField } from "./PurchaseItemField";
import { chooseForRow, type PurchaseRow } from "./purchaseForm";
import type { PurchaseItems } from "./usePurchaseItems";

interface PurchaseRowFieldsProps {
  items: PurchaseItems;
  row: PurchaseRow;
  onChange: (row: PurchaseRow) => void;
  pickerTitle: string;
  /** What is wrong with it, and the element that says so. */
  findings?: readonly SupplierPurchaseLineError[];
  findingsId?: string;
}

/** What came in, how much of it, and at what cost. */
export function PurchaseRowFields(props: PurchaseRowFieldsProps) {
  const { items, row, onChange, pickerTitle, findings = [], findingsId } = props;
  const { texts } = items;
  const chosen = items.find(row);
  const mark = (field: SupplierPurchaseLineError["field"]) => ({
    required: true,
    "aria-invalid": findings.some((finding) => finding.field === field),
    "aria-describedby": findings.length > 0 ? findingsId : undefined,
  });
  return (
    <>
      <LabelledField label={texts.itemFieldLabel}>
        <PurchaseItemField
          items={items}
          title={pickerTitle}
          chosen={chosen}
          onChoose={(choice) => onChange(chooseForRow(row, choice, chosen))}
        />
      </LabelledField>
      <div className="grid grid-cols-2 gap-3">
        <QuorviNumberField
          {...mark("quantity")}
          allowDecimal
          label={texts.quantityLabel}
          value={row.quantity}
          onChange={({ target }) => onChange({ ...row, quantity: target.value })}
        />
        <QuorviNumberField
          {...mark("unitCost")}
          allowDecimal
          isPrice
          label="Costo unitario"
          value={row.unitCost}
          onChange={({ target }) => onChange({ ...row, unitCost: target.value })}
        />
      </div>
    </>
  );
}
