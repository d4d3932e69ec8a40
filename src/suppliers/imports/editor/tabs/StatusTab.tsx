/*
 * Brings together the status, the open warnings, the received goods and the history of an import.
 * The parts don't pass data to each other: they share the panel, and each reads what it needs from
 * it. The parts about reception also get the shell. The warnings are derived from the costing,
 * whereas the history is a list kept in the panel's store.
 */
import { useStore } from "zustand";
import { formatDateAndTime } from "../../../../core/rules/dateTexts";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../../ui/controls/QuorviStatusBadge";
import { listImportWarnings } from "../../importWarnings";
import { ArrivedProducts } from "../../reception/ArrivedProducts";
import { ReceptionPanel } from "../../reception/ReceptionPanel";
import type { ImportPanel, ImportPartProps } from "../importPanel";
import { readImportHistory, useImportCosting } from "../panelState";
import { StatusSelect } from "./StatusSelect";

/** Edits the status of the import and what has been received of it. */
export function StatusTab({ panel, shell }: ImportPartProps) {
  // The status can be chosen whatever the checklist says, since the select isn't given the
  // warnings.
  return (
    <>
      <StatusSelect panel={panel} label="Estado actual" />
      <Checklist panel={panel} />
      <ArrivedProducts panel={panel} shell={shell} />
      <Timeline panel={panel} />
      <ReceptionPanel panel={panel} shell={shell} />
    </>
  );
}

/**
 * Shows the same warnings as the profit tab, from the same function. Here an empty list isn't
 * hidden but gives one success badge, so the section says something in either case.
 */
function Checklist({ panel }: { panel: ImportPanel }) {
  // The list is derived again on each render, so a warning goes away once the costing no longer
  // gives a reason for it. Nothing has to be ticked off by hand.
  const warnings = listImportWarnings(useImportCosting(panel));
  return (
    <section>
      <h3 className="font-semibold">Checklist operativo</h3>
      <p className="text-muted text-small">Quorvi marca alertas sin bloquear el avance.</p>
      <ul className="mt-2 flex flex-wrap gap-2">
        {warnings.map(({ type, label }) => (
          <li key={type}>
            <QuorviStatusBadge tone="warning" label={label} />
          </li>
        ))}
        {warnings.length === 0 && (
          <li>
            <QuorviStatusBadge tone="success" label="Datos principales completos" />
          </li>
        )}
      </ul>
    </section>
  );
}

/**
 * Shows the history that the panel holds, in the order in which the store has it; nothing is
 * sorted here. A long history scrolls within its own box instead of stretching the tab.
 */
function Timeline({ panel }: { panel: ImportPanel }) {
  // `activity` sits beside `draft` in the store and isn't part of it, so editing a field doesn't
  // add an entry by itself. The button asks for the history to be read again, and the list follows
  // whatever `activity` then holds.
  const activity = useStore(panel.store, (state) => state.activity);
  return (
    <section className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-3">
        <div>
          <h3 className="font-semibold">Timeline</h3>
          <p className="text-muted text-small">Historial de cambios, documentos y recepciones.</p>
        </div>
        <QuorviSecondaryButton onClick={() => readImportHistory(panel)}>Actualizar</QuorviSecondaryButton>
      </div>
      {activity.length > 0 ? (
        <ol className="max-h-80 divide-y divide-line overflow-y-auto rounded-card border border-line px-3">
          {activity.map(({ id, label, createdAt, type }) => (
            <li key={id} className="py-2">
              {label}
              <span className="block text-muted text-small">
                {formatDateAndTime(createdAt)} - {type}
              </span>
            </li>
          ))}
        </ol>
      ) : (
        <p className="text-muted">Aún no hay actividad guardada. Guarda la importación para iniciar el historial.</p>
      )}
    </section>
  );
}
