/*
 * Edits the general data of an import and shows its main figures. Each field reads its own part of
 * the panel's draft and writes back through `changeImport`, so there is no form state here and
 * nothing to submit. The figures come from the costing of the same panel.
 */
import { useStore } from "zustand";
import { formatPesos } from "../../../../core/rules/money";
import { LabelledField } from "../../../../ui/controls/LabelledField";
import { QuorviBufferedTextarea } from "../../../../ui/controls/QuorviBufferedTextarea";
import { QuorviDateField } from "../../../../ui/controls/QuorviDateField";
import { QuorviTextField } from "../../../../ui/controls/QuorviFields";
import { ImportFigureTile } from "../../ImportFigureTile";
import { formatDollars } from "../../importFormats";
import { changeImport } from "../importDraft";
import type { ImportPanel, ImportPartProps } from "../importPanel";
import { useImportCosting } from "../panelState";
import { MarginTile } from "./MarginTile";
import { StatusSelect } from "./StatusSelect";

/**
 * Each field is a component with its own subscription to the store, so typing in one doesn't by
 * itself render the others.
 */
export function SummaryTab({ panel }: ImportPartProps) {
  return (
    <>
      <div className="grid gap-4 sm:grid-cols-2">
        <DraftText panel={panel} field="name" required label="Nombre" placeholder="Ej. Importación accesorios julio" />
        <DraftText panel={panel} field="code" label="Código" />
        <StatusSelect panel={panel} label="Estado" />
        <OperationalDate panel={panel} />
      </div>
      <Notes panel={panel} />
      <Figures panel={panel} />
    </>
  );
}

interface DraftTextProps {
  panel: ImportPanel;
  /**
   * Limited to these two so that one component can serve both: the name is the key that is read
   * from the draft and also the one that is written.
   */
  field: "name" | "code";
  label: string;
  placeholder?: string;
  required?: boolean;
}

/**
 * `input` is spread first, so the value and the change handler below can't be replaced by a prop.
 * The store hook is called within the markup, which is fine as long as no condition is put around
 * it.
 */
function DraftText({ panel, field, ...input }: DraftTextProps) {
  return (
    <QuorviTextField
      {...input}
      autoComplete="off"
      value={useStore(panel.store, ({ draft }) => draft[field])}
      onChange={({ target }) => changeImport(panel, { [field]: target.value })}
    />
  );
}

/**
 * The chosen day is stored in `createdAt` as noon UTC, so "2026-07-05" becomes
 * "2026-07-05T12:00:00.000Z". In Colombia that is 7:00 on the same day, whereas midnight UTC would
 * fall on the evening of July 4. The field can't be cleared, because an empty day would leave only
 * the time, which isn't a date.
 */
function OperationalDate({ panel }: { panel: ImportPanel }) {
  return (
    <LabelledField label="Fecha operativa">
      <QuorviDateField
        clearable={false}
        modalTitle="Fecha operativa"
        value={useStore(panel.store, ({ draft }) => draft.createdAt)}
        onChange={(day) => changeImport(panel, { createdAt: `${day}T12:00:00.000Z` })}
      />
    </LabelledField>
  );
}

function Notes({ panel }: { panel: ImportPanel }) {
  return (
    <LabelledField label="Notas">
      <QuorviBufferedTextarea
        aria-label="Notas"
        rows={4}
        value={useStore(panel.store, ({ draft }) => draft.notes)}
        onChange={({ target }) => changeImport(panel, { notes: target.value })}
      />
    </LabelledField>
  );
}

function Figures({ panel }: { panel: ImportPanel }) {
  // These are calculated totals and can't be edited here; they change when the items, the costs or
  // the rate do.
  const { totals } = useImportCosting(panel);
  return (
    <dl className="grid grid-cols-2 gap-2 lg:grid-cols-4">
      <ImportFigureTile label="Total USD" value={formatDollars(totals.totalUsd)} />
      <ImportFigureTile label="Inversión COP" value={formatPesos(totals.totalInvestmentCop)} />
      <ImportFigureTile label="Venta esperada" value={formatPesos(totals.totalExpectedSalesCop)} />
      <MarginTile totals={totals} />
    </dl>
  );
}
