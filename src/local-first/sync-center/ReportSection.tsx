/*
 * Draws a folded section with one button for each entry of a fixed table and hands the pressed
 * entry's format code to the caller, which does the exporting.
 */
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { FoldedSection } from "../../ui/FoldedSection";

/**
 * `as const` keeps the codes as literals, so the ReportFormat union follows this table: an added
 * row brings its button and widens the type.
 */
const FORMATS = [
  { format: "json", label: "Exportar JSON" },
  { format: "csv", label: "Exportar CSV" },
  { format: "summary", label: "Copiar resumen" },
  { format: "diagnostic-json", label: "Diagnostico soporte" },
] as const;

export type ReportFormat = (typeof FORMATS)[number]["format"];

export function ReportSection({ onExport }: { onExport: (format: ReportFormat) => unknown }) {
  return (
    <FoldedSection title="Exportar reporte">
      <p className="text-muted">
        El reporte le sirve a soporte y oculta los datos sensibles. Exportarlo no cambia nada.
      </p>
      <div className="flex flex-wrap gap-2">
        {FORMATS.map(({ format, label }) => (
          <QuorviSecondaryButton key={format} onClick={() => onExport(format)}>
            {label}
          </QuorviSecondaryButton>
        ))}
      </div>
    </FoldedSection>
  );
}
