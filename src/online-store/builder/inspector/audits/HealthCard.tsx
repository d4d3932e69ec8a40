/*
 * Shows the result of a health check that was made elsewhere: score, four counts and a list of
 * checks. The check may be undefined, and then the card keeps its shape with fallback texts, zeros
 * and an empty list.
 */
import { PanelCard, PanelFigure } from "../../controls/panelParts";
import type { PremiumHealthCheck } from "../../guidance/healthCheck";
import { CheckRows, ScoreBadge } from "./AuditParts";

/**
 * Keeps the first six in the order given; nothing is sorted here, so a pending check further back
 * isn't shown.
 */
const MOST_CHECKS = 6;

/** Shows whether the document has what a store needs. */
export function HealthCard({ check }: { check: PremiumHealthCheck | undefined }) {
  // The empty object lets the destructuring work without a check, and each count then takes its
  // default of 0.
  const { pageCount = 0, homeSectionCount = 0, visualSectionCount = 0, productCount = 0 } = check?.metrics ?? {};
  return (
    <PanelCard
      title="Salud tecnica local"
      text={
        <>
          <span className="block">{check?.label || "Revision local"}</span>
          {check?.summary || "Sin diagnostico tecnico disponible."}
        </>
      }
      aside={<ScoreBadge score={check?.score} marks={{ "data-premium-builder-health-score": "true" }} />}
      data-premium-builder-health-check="true"
    >
      <div data-premium-builder-health-metrics="true" className="grid grid-cols-2 gap-1.5">
        <PanelFigure label="Paginas" value={pageCount} />
        <PanelFigure label="Secciones Home" value={homeSectionCount} />
        <PanelFigure label="Visuales" value={visualSectionCount} />
        <PanelFigure label="Productos" value={productCount} />
      </div>
      <CheckRows mark="data-premium-builder-health-item" checks={check?.checks.slice(0, MOST_CHECKS) ?? []} />
    </PanelCard>
  );
}
