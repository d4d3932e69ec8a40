import { useState } from "react";
import { formatMoney } from "../../../../core/rules/money";
import { useDrawerChoice } from "../../../../finance/drawer/DrawerField";
import { cashWallet } from "../../../../finance/wallets/paymentWallets";
import { AmountLine } from "../../../../ui/AmountLine";
import { SavingFormDialog } from "../../../../ui/modal/SavingFormDialog";
import { validateSupplierPurchaseLines } from "../../../purchaseLines";
import { normalizeSupplierPurchaseLine, type SupplierPurchaseLine } from "../../../purchases";
import { SupplierField } from "../../../SupplierField";
import { createSupplier } from "../../createSupplier";
import { tellFailure } from "../../supplierErrors";
import type { SuppliersPanel } from "../../suppliersPanel";
import { PurchaseRowFields } from "./PurchaseRowFields";
import { PurchaseTerms } from "./PurchaseTerms";
import { createPurchaseForm, type PurchaseForm, sumLines } from "./purchaseForm";
import { ScannedGoodsNotice } from "./ScannedGoodsNotice";
import { SupplyRows } from "./SupplyRows";
import { usePurchaseItems } from "./usePurchaseItems";

interface PurchaseDialogProps {
  panel: SuppliersPanel;
  /** The id of the supplier. Empty when the person has to choose one. */
  supplierId: string;
}

/** Records a purchase: one product in a shop, or all lines of an invoice in a restaurant. */
export function PurchaseDialog({ panel, supplierId }: PurchaseDialogProps) {
  const { shell, texts, suppliers, show } = panel;
  const { inventory } = shell.data;
  const { restaurantMode } = shell.settings;
  const [form, setForm] = useState(() => createPurchaseForm(supplierId));
  const [file, setFile] = useState<File | null>(null);
  const [wasTried, setWasTried] = useState(false);
  const items = usePurchaseItems(texts, inventory, form.rows);
  const change = (fields: Partial<PurchaseForm>) => setForm((before) => ({ ...before, ...fields }));
  const close = () => show({ purchase: null });

  const register = async (lines: readonly SupplierPurchaseLine[]) => {
    const isComplete = lines.length > 0 && lines.every(({ productId, quantity }) => productId && quantity > 0);
    if (!form.supplierId || !isComplete) throw new Error("supplier-purchase-invalid");
    const { rows, ...purchase } = form;
    const bought = { ...purchase, items: [...lines], total: sumLines(lines), shiftId: drawer.shiftId };
    await shell.actions.onCreatePurchase(bought, file);
    close();
  };
  const check = restaurantMode ? validateSupplierPurchaseLines(form.rows, inventory) : undefined;
  const refusal = check && (form.supplierId ? check.errors[0]?.message : "Selecciona el proveedor de esta compra.");
  const readLines = () => form.rows.map((row) => normalizeSupplierPurchaseLine(row, inventory));
  const total = sumLines(check?.previewItems ?? readLines());
  const isCash = form.paymentStatus === "paid" && form.walletId === cashWallet.id;
  const drawer = useDrawerChoice(shell.data.drawers, { money: "leaves", amount: total, isCash });
  const save = async () => {
    setWasTried(true);
    if (refusal) return;
    await tellFailure(shell, () => register(check?.items ?? readLines()));
  };

  return (
    <SavingFormDialog
      mobileFull
      tellsFaults={restaurantMode}
      title={texts.purchaseModalTitle}
      maxWidth="sm:max-w-3xl"
      backLayerId="suppliers:purchase"
      backLayerLabel={texts.purchaseBackLabel}
      backLayerPriority={900}
      submitLabel={texts.purchaseSubmitAction}
      savingLabel={texts.purchaseSubmittingAction}
      fault={wasTried ? refusal : undefined}
      save={save}
      onClose={close}
    >
      <SupplierField
        required
        title="Seleccionar proveedor"
        nobody="Seleccionar proveedor"
        suppliers={suppliers}
        supplierId={form.supplierId}
        onChange={(chosenId) => change({ supplierId: chosenId })}
        createSupplier={(name) => createSupplier(panel, name)}
      />
      {check ? (
        <SupplyRows items={items} rows={form.rows} check={check} onChange={(rows) => change({ rows })} />
      ) : (
        form.rows.map((row) => (
          <PurchaseRowFields
            key={row.id}
            items={items}
            row={row}
            pickerTitle={texts.itemPickerTitle}
            onChange={(changed) => change({ rows: [changed] })}
          />
        ))
      )}
      <AmountLine label="Total de la compra" className="font-semibold">
        {formatMoney(total)}
      </AmountLine>
      <ScannedGoodsNotice form={form} purchases={shell.data.purchases} />
      <PurchaseTerms
        texts={texts}
        form={form}
        onChange={change}
        wallets={shell.data.wallets}
        drawer={drawer}
        file={file}
        onFile={setFile}
      />
    </SavingFormDialog>
  );
}
