import { useState } from "react";
import { generateShortId } from "../../../core/rules/codes";
import { toIsoDateText } from "../../../ui/controls/calendarDates";
import { LabelledField } from "../../../ui/controls/LabelledField";
import { QuorviDateField } from "../../../ui/controls/QuorviDateField";
import { QuorviTextArea } from "../../../ui/controls/QuorviFields";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { tellFailure } from "../supplierErrors";
import type { SuppliersPanel } from "../suppliersPanel";
import { InvoiceFileField } from "./InvoiceFileField";

/** Keeps an invoice for the accountant that belongs to no purchase. */
export function StandaloneInvoiceDialog({ panel: { shell, texts, show } }: { panel: SuppliersPanel }) {
  const [form, setForm] = useState(() => ({
    // The id is made once, so that another attempt saves the same invoice.
    id: generateShortId(),
    contains: "",
    purchaseDate: toIsoDateText(new Date()),
  }));
  const [file, setFile] = useState<File | null>(null);
  const close = () => show({ standaloneInvoice: false });
  const save = () =>
    tellFailure(shell, async () => {
      if (!file) throw new Error("supplier-invoice-file-missing");
      if (!form.contains.trim()) throw new Error("supplier-invoice-description-missing");
      await shell.actions.onCreateStandaloneInvoice(form, file);
      close();
    });
  return (
    <SavingFormDialog
      title="Factura sin proveedor"
      backLayerId="suppliers:standalone-invoice"
      backLayerPriority={910}
      submitLabel="Guardar factura"
      savingLabel="Guardando..."
      save={save}
      onClose={close}
    >
      <div>
        <p className="font-medium">Guarda una factura suelta para descargarla despues.</p>
        <p className="text-muted">{texts.standaloneInvoiceDescription}</p>
      </div>
      <InvoiceFileField
        required
        label="Foto o archivo"
        hint="PDF o imagen. En cuentas sin sync queda solo en este dispositivo."
        file={file}
        onChange={setFile}
      />
      <QuorviTextArea
        required
        label="Que contiene"
        rows={3}
        placeholder={texts.standaloneInvoicePlaceholder}
        value={form.contains}
        onChange={({ target }) => setForm({ ...form, contains: target.value })}
      />
      <LabelledField label="Fecha de compra">
        <QuorviDateField
          clearable={false}
          modalTitle="Fecha de compra"
          value={form.purchaseDate}
          onChange={(purchaseDate) => setForm({ ...form, purchaseDate })}
        />
      </LabelledField>
    </SavingFormDialog>
  );
}
