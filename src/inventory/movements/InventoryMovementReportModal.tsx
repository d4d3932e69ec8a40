/*
 * Asks for a period and a choice of products, then has a PDF of their stock movements made. The
 * dialog holds the choices in its own state, and the picker opens as a second layer that edits the
 * same selection and search. Submitting checks the choices, marks the dialog as busy while
 * generateInventoryMovementReport runs, and closes it only if that returns true. Refusals and
 * failures reach the person as notifications and leave the choices as they were.
 */
import { ListChecks } from "lucide-react";
import { useState } from "react";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { toIsoDateText } from "../../ui/controls/calendarDates";
import { LabelledField } from "../../ui/controls/LabelledField";
import { QuorviDateField } from "../../ui/controls/QuorviDateField";
import { QuorviSelect } from "../../ui/controls/QuorviSelect";
import { FormDialog } from "../../ui/modal/FormDialog";
import { generateInventoryMovementReport, type MovementReportShell } from "./generateReport";
import { MovementProductPicker } from "./MovementProductPicker";
import { movementReportLabels } from "./movementTexts";

export interface InventoryMovementReportModalProps extends MovementReportShell {
  isOpen: boolean;
  /**
   * Called after a finished report too, not only when the person dismisses the dialog.
   */
  onClose: () => void;
  /** The products to choose from. */
  products: readonly InventoryProduct[];
}

/** Creates a PDF of what came in and went out in a period. The choices are kept for the next report. */
export function InventoryMovementReportModal({
  isOpen,
  onClose,
  products,
  ...shell
}: InventoryMovementReportModalProps) {
  const labels = movementReportLabels(shell.restaurantMode);
  // Passed as a function, so the period is worked out on the first render only and later renders
  // don't reset what was chosen.
  const [{ dateFrom, dateTo }, setPeriod] = useState(startWithThisMonth);
  const [scope, setScope] = useState("all");
  // Survives a change of the scope to "all", so that going back to "selected" finds the same
  // products marked.
  const [selectedIds, setSelectedIds] = useState<string[]>([]);
  const [isPickerOpen, setIsPickerOpen] = useState(false);
  // Lives here because the picker is unmounted when it closes; its search would be lost there.
  const [search, setSearch] = useState("");
  const [isGenerating, setIsGenerating] = useState(false);
  const isSelective = scope === "selected";

  const generate = async () => {
    const refuse = (message: string) => shell.showNotification(message, "error");
    if (isGenerating) return;
    if (!dateFrom || !dateTo) return refuse("Selecciona las fechas desde y hasta.");
    // Both are texts such as "2026-03-01", whose alphabetical order is that of the days, so they
    // need no parsing. A period of a single day passes.
    if (dateFrom > dateTo) return refuse("La fecha desde no puede ser posterior a la fecha hasta.");
    if (isSelective && selectedIds.length === 0) {
      // The picker opens along with the message, so that the person can choose products straight
      // away.
      setIsPickerOpen(true);
      return refuse(labels.missingSelection);
    }
    setIsGenerating(true);
    // Products marked earlier must not narrow a report on everything: undefined means no
    // restriction, whereas an empty list would select nothing.
    const productIds = isSelective ? selectedIds : undefined;
    const isDone = await generateInventoryMovementReport({ dateFrom, dateTo, productIds }, shell);
    // Comes before closing and after failures alike. This state outlives a closed dialog, which
    // would otherwise open again still busy and refuse to generate or close.
    setIsGenerating(false);
    if (isDone) onClose();
  };
  // Stands after the hooks, which React needs in the same order on each render. The component
  // stays mounted while it shows nothing, and that is what keeps the choices.
  if (!isOpen) return null;
  return (
    <>
      <FormDialog
        title={labels.modalTitle}
        backLayerId="inventory:movement-report"
        backLayerPriority={860}
        submitLabel={isGenerating ? "Generando PDF" : "Generar PDF"}
        isSaving={isGenerating}
        onSubmit={generate}
        onClose={() => !isGenerating && onClose()}
      >
        <div className="rounded-card border border-line bg-surface-2 px-3 py-2">
          <p className="font-semibold">{labels.introTitle}</p>
          <p className="text-muted text-small">{labels.introDescription}</p>
        </div>
        <div className="grid grid-cols-2 gap-3">
          <LabelledField label="Desde">
            <QuorviDateField
              value={dateFrom}
              onChange={(day) => setPeriod({ dateFrom: day, dateTo })}
              max={dateTo}
              clearable={false}
              className={WHOLE_DATE}
              modalTitle="Fecha desde"
            />
          </LabelledField>
          <LabelledField label="Hasta">
            <QuorviDateField
              value={dateTo}
              onChange={(day) => setPeriod({ dateFrom, dateTo: day })}
              min={dateFrom}
              clearable={false}
              className={WHOLE_DATE}
              modalTitle="Fecha hasta"
            />
          </LabelledField>
        </div>
        <LabelledField label={labels.scopeLabel}>
          <QuorviSelect
            ariaLabel={labels.scopeLabel}
            modalTitle={labels.scopeModalTitle}
            value={scope}
            onChange={setScope}
            options={[
              { value: "all", label: labels.allOptionLabel, description: labels.allOptionDescription },
              { value: "selected", label: labels.selectedOptionLabel, description: labels.selectedOptionDescription },
            ]}
          />
        </LabelledField>
        {isSelective && (
          <button
            type="button"
            onClick={() => setIsPickerOpen(true)}
            className="flex min-h-14 items-center gap-3 rounded-control border border-line bg-surface px-3 py-2 text-left hover:border-ink"
          >
            <ListChecks size={20} aria-hidden className="shrink-0 text-muted" />
            <span className="min-w-0 flex-1">
              <span className="block font-medium">{labels.pickerAction}</span>
              <span className="block text-muted text-small">{labels.selectedCount(selectedIds.length)}</span>
            </span>
            <span className="font-semibold tabular-nums">{selectedIds.length}</span>
          </button>
        )}
      </FormDialog>
      {isPickerOpen && (
        <MovementProductPicker
          labels={labels}
          products={products}
          selectedIds={selectedIds}
          onSelect={setSelectedIds}
          search={search}
          onSearch={setSearch}
          onClose={() => setIsPickerOpen(false)}
        />
      )}
    </>
  );
}

/** Makes room for two dates with their years beside each other on a small phone. */
const WHOLE_DATE = "max-sm:px-2! max-sm:text-small! max-sm:[&_svg]:hidden";

/**
 * On 5 March 2026 `today` is "2026-03-05". Its first eight characters, "2026-03-", and "01" give
 * the start, so the period runs from "2026-03-01" to "2026-03-05".
 */
function startWithThisMonth() {
  const today = toIsoDateText(new Date());
  return { dateFrom: `${today.slice(0, 8)}01`, dateTo: today };
}
