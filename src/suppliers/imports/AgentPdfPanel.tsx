/*
 * Renders a fixed description of the agent's PDF with one button that asks for it. The component
 * keeps no state: the parent runs the work and reports it through `isGenerating` and `disabled`.
 * The description is plain text that isn't derived from the PDF, so a change to what the PDF
 * contains has to be repeated here by hand.
 */
import { FileDown, FileText } from "lucide-react";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";

interface AgentPdfPanelProps {
  isGenerating: boolean;
  /** True while another task of the import runs. */
  disabled: boolean;
  onGenerate: () => void;
}

/** Tells what the agent's PDF contains, before anybody sends it. */
export function AgentPdfPanel({ isGenerating, disabled, onGenerate }: AgentPdfPanelProps) {
  return (
    <section className="flex flex-col items-start gap-3 rounded-card border border-line bg-surface p-4">
      <h3 className="flex items-center gap-2 font-semibold">
        <FileText size={19} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
        PDF para agente importador
      </h3>
      <p className="max-w-prose text-muted text-small">
        Incluye productos, fotos, cantidades, valores y envíos USD registrados, cajas, peso, medidas, CBM, dirección,
        contacto de fábrica y resumen logístico. No incluye venta, ganancia, margen, costos internos en COP ni
        resguardo.
      </p>
      <QuorviSecondaryButton icon={FileDown} loading={isGenerating} disabled={disabled} onClick={onGenerate}>
        Generar PDF
      </QuorviSecondaryButton>
    </section>
  );
}
