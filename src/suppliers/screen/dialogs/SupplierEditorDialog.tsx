import { useState } from "react";
import { QuorviTextArea, QuorviTextField } from "../../../ui/controls/QuorviFields";
import { isCoarsePointerEnvironment } from "../../../ui/gestures/longPressInput";
import { SavingFormDialog } from "../../../ui/modal/SavingFormDialog";
import { normalizeSupplier, type SupplierRecord } from "../../supplierRecord";
import { tellFailure } from "../supplierErrors";
import type { SuppliersPanel } from "../suppliersPanel";
import { LinkedItems } from "./LinkedItems";

interface SupplierEditorDialogProps {
  panel: SuppliersPanel;
  supplier: SupplierRecord | "new";
}

export function SupplierEditorDialog({ panel, supplier }: SupplierEditorDialogProps) {
  const { shell, texts, show } = panel;
  const { activeStoreId } = shell.settings;
  const isNew = supplier === "new";
  const [form, setForm] = useState(() => normalizeSupplier(isNew ? {} : supplier, activeStoreId));
  const change = (fields: Partial<SupplierRecord>) => setForm((before) => ({ ...before, ...fields }));
  const save = () =>
    tellFailure(shell, async () => {
      // The fields are cleaned only when saving. While somebody types, a blank at the end begins the next word.
      const typed = normalizeSupplier(form, activeStoreId);
      if (!typed.name) throw new Error("supplier-name-required");
      await shell.actions.onSaveSupplier(typed, isNew ? undefined : supplier);
      show({ editor: null });
    });
  return (
    <SavingFormDialog
      mobileFull
      title={isNew ? "Nuevo proveedor" : "Editar proveedor"}
      maxWidth="sm:max-w-3xl"
      backLayerId="suppliers:edit"
      backLayerLabel="Proveedor"
      backLayerPriority={900}
      submitLabel="Guardar proveedor"
      savingLabel="Guardando..."
      save={save}
      onClose={() => show({ editor: null })}
    >
      <div className="grid gap-4 sm:grid-cols-2">
        <QuorviTextField
          required
          // On phones the keyboard would cover the rest of the form.
          autoFocus={isNew && !isCoarsePointerEnvironment()}
          label="Nombre"
          autoComplete="off"
          value={form.name}
          onChange={({ target }) => change({ name: target.value })}
        />
        <QuorviTextField
          label="Contacto"
          autoComplete="off"
          value={form.contactName}
          onChange={({ target }) => change({ contactName: target.value })}
        />
        <QuorviTextField
          label="Telefono"
          type="tel"
          autoComplete="off"
          value={form.phone}
          onChange={({ target }) => change({ phone: target.value })}
        />
        <QuorviTextField
          label="Correo"
          type="email"
          autoComplete="off"
          value={form.email}
          onChange={({ target }) => change({ email: target.value })}
        />
      </div>
      <LinkedItems
        texts={texts}
        inventory={shell.data.inventory}
        productIds={form.productIds}
        onChange={(productIds) => change({ productIds })}
      />
      <QuorviTextArea
        label="Notas"
        rows={3}
        value={form.notes}
        onChange={({ target }) => change({ notes: target.value })}
      />
    </SavingFormDialog>
  );
}
