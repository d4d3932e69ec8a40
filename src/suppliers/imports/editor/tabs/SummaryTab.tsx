import { useStore } from "zustand";
import { useShallow } from "zustand/react/shallow";
import { LabelledField } from "../../../../ui/controls/LabelledField";
import { QuorviBufferedTextarea } from "../../../../ui/controls/QuorviBufferedTextarea";
import { QuorviDateField } from "../../../../ui/controls/QuorviDateField";
import { QuorviTextField } from "../../../../ui/controls/QuorviFields";
import { ImportFigureTile } from "../../ImportFigureTile";
import { formatDollars, formatPesos } from "../../importFormats";
import { changeImport } from "../importDraft";
import type { ImportPanel, ImportPartProps } from "../importPanel";
import { useImportCosting } from "../panelState";
import { MarginTile } from "./MarginTile";
import { StatusSelect } from "./StatusSelect";

export function SummaryTab({ panel }: ImportPartProps) {
  const { name, code, createdAt, notes } = useStore(
    panel.store,
    useShallow(({ draft }) => ({
      ...{ name: draft.name, code: draft.code, createdAt: draft.createdAt },
      notes: draft.notes,
    })),
  );
  return (
    <>
      <div className="grid gap-4 sm:grid-cols-2">
        <QuorviTextField
          label="Nombre"
          placeholder="Ej. Importación accesorios julio"
          autoComplete="off"
          value={name}
          onChange={({ target }) => changeImport(panel, { name: target.value })}
        />
        <QuorviTextField
          label="Código"
          autoComplete="off"
          value={code}
          onChange={({ target }) => changeImport(panel, { code: target.value })}
        />
        <StatusSelect panel={panel} label="Estado" />
        <LabelledField label="Fecha operativa">
          <QuorviDateField
            clearable={false}
            modalTitle="Fecha operativa"
            value={createdAt}
            onChange={(day) => changeImport(panel, { createdAt: `${day}T12:00:00.000Z` })}
          />
        </LabelledField>
      </div>
      <LabelledField label="Notas">
        <QuorviBufferedTextarea
          aria-label="Notas"
          rows={4}
          value={notes}
          onChange={({ target }) => changeImport(panel, { notes: target.value })}
        />
      </LabelledField>
      <Figures panel={panel} />
    </>
  );
}

function Figures({ panel }: { panel: ImportPanel }) {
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
