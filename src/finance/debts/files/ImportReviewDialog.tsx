/*
 * Lets a person look over debts read from a file and choose whether they are kept as debts or
 * charges. The review lives in the panel's windows, not in this component: choosing a direction
 * writes a changed copy there, and the dialog is drawn again from it. Submitting passes that same
 * review to `saveImportedDebts`, while closing sets it to null and drops the items unsaved.
 */
import { formatMoney } from "../../../core/rules/money";
import { QuorviRadioRows } from "../../../ui/controls/QuorviRadioRows";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { DebtImportReview, DebtPanel } from "../debtPanel";
import type { DebtTransferItem } from "../records/debtRecord";
import { countWords, saveImportedDebts } from "./importDebts";

interface ImportReviewDialogProps {
  panel: DebtPanel;
  review: DebtImportReview;
}

/** Shows what a file would add, before anything is saved. */
export function ImportReviewDialog({ panel, review }: ImportReviewDialogProps) {
  // `direction` is one value for the whole file, so the items can't be divided between debts and
  // charges.
  const { filename, items, direction } = review;
  // A new choice copies the review and replaces its direction alone; filename and items stay the
  // same. That is also why the position can serve as key: the rows neither move nor disappear
  // while the dialog is open.
  return (
    <FormDialog
      title="Añadir desde archivo"
      maxWidth="sm:max-w-2xl"
      backLayerId="finance:debt-import"
      backLayerLabel="Importar creditos"
      backLayerPriority={959}
      onSubmit={() => saveImportedDebts(panel, review)}
      onClose={() => panel.show({ importReview: null })}
    >
      <div>
        <p className="text-muted text-small">Archivo recibido</p>
        <p className="wrap-anywhere line-clamp-2 font-medium">{filename}</p>
        <p className="text-muted">{countWords(items.length, "registro", "listo")} para revisar.</p>
      </div>
      <QuorviRadioRows
        name="debt-import-direction"
        label="Guardar en"
        value={direction}
        options={DIRECTIONS}
        onChange={(chosen) => panel.show({ importReview: { ...review, direction: chosen } })}
      />
      <ul className="rounded-card border border-line">
        {items.map((item, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a file may hold the same debt twice, and its list never changes
          <ImportedDebt key={position} item={item} />
        ))}
      </ul>
    </FormDialog>
  );
}

/**
 * The values are those a record's `direction` takes. `as const` keeps them as literal types, so
 * the chosen value fits the review without a cast; as plain strings they would not.
 */
const DIRECTIONS = [
  { value: "debt", label: "Guardar como Creditos" },
  { value: "charge", label: "Guardar como cobros" },
] as const;

/**
 * Shows what the file states about one debt, enough to recognize it before saving. With 12
 * installments of which 5 remain it reads "12 cuotas · 5 pendientes"; without fixed installments
 * both counts are left out. The amount on the right is the balance still owed, not the original
 * sum.
 */
function ImportedDebt({ item }: { item: DebtTransferItem }) {
  const { name, installmentsEnabled, totalInstallments, remainingInstallments, currentBalance } = item;
  return (
    <li className="flex min-h-14 items-center justify-between gap-3 border-line border-b px-3 py-2 last:border-b-0">
      <span className="min-w-0">
        <span className="wrap-anywhere line-clamp-2 font-medium">{name}</span>
        <span className="block text-muted text-small">
          {installmentsEnabled
            ? `${totalInstallments} cuotas · ${remainingInstallments} pendientes`
            : "Sin cuotas fijas"}
        </span>
      </span>
      <span className="whitespace-nowrap font-semibold tabular-nums">{formatMoney(currentBalance)}</span>
    </li>
  );
}
