import type { ComponentProps } from "react";
import { DrawerField } from "../../../../finance/drawer/DrawerField";
import { WalletField } from "../../../../finance/wallets/WalletField";
import { LabelledField } from "../../../../ui/controls/LabelledField";
import { QuorviDateField } from "../../../../ui/controls/QuorviDateField";
import { QuorviTextArea } from "../../../../ui/controls/QuorviFields";
import { QuorviSegmentedControl } from "../../../../ui/controls/QuorviSegmentedControl";
import type { SuppliersText } from "../../suppliersText";
import { InvoiceFileField } from "../InvoiceFileField";
import type { PurchaseForm } from "./purchaseForm";

interface PurchaseTermsProps {
  texts: SuppliersText;
  form: PurchaseForm;
  onChange: (fields: Partial<PurchaseForm>) => void;
  wallets: ComponentProps<typeof WalletField>["wallets"];
  drawer: ComponentProps<typeof DrawerField>;
  file: File | null;
  onFile: (file: File | null) => void;
}

/** Edits how the purchase is paid, and takes its invoice. */
export function PurchaseTerms({ texts, form, onChange, wallets, drawer, file, onFile }: PurchaseTermsProps) {
  return (
    <>
      <div className="grid gap-4 *:min-w-0 sm:grid-cols-2">
        <div className="flex flex-col gap-4">
          <div className="flex flex-col gap-1.5">
            <QuorviSegmentedControl
              label="Tipo de compra"
              value={form.paymentStatus}
              onChange={(paymentStatus) => onChange({ paymentStatus })}
              options={[
                { value: "paid", label: "Pagada" },
                { value: "credit", label: "A crédito" },
              ]}
            />
            {form.paymentStatus === "credit" && <p className="text-muted text-small">{texts.oldDebtAdvice}</p>}
          </div>
          {form.paymentStatus === "paid" && (
            <WalletField
              money="leaves"
              wallets={wallets}
              value={form.walletId}
              onChange={(walletId) => onChange({ walletId })}
            />
          )}
          <DrawerField {...drawer} />
        </div>
        <LabelledField label="Vence si es crédito">
          <QuorviDateField
            placeholder="Sin fecha"
            modalTitle="Vencimiento de compra"
            value={form.dueDate}
            onChange={(dueDate) => onChange({ dueDate })}
          />
        </LabelledField>
      </div>
      <InvoiceFileField
        label="Factura de compra"
        hint="PDF o imagen. Solo la ve tu negocio."
        file={file}
        onChange={onFile}
      />
      <QuorviTextArea
        label="Nota"
        rows={2}
        value={form.notes}
        onChange={({ target }) => onChange({ notes: target.value })}
      />
    </>
  );
}
