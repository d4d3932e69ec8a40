/*
 * Draws one block per audit category, with its score in the heading and a row for each of its
 * first items. A complete item is plain text, while an incomplete one is a button that hands the
 * item's place to the caller, who does the navigating. As long as the audit is undefined, the card
 * keeps its title and a fallback text but has no categories.
 */
import { PanelCard } from "../../controls/panelParts";
import type { PremiumGuidancePlace } from "../../guidance/designedSite";
import type { PremiumQualityAudit, PremiumQualityItem } from "../../guidance/qualityAudit";
import { AuditRow, type DotTone, ScoreBadge } from "./AuditParts";

/**
 * Complete items count too, in the order in which the audit lists them: of seven items, the sixth
 * and seventh are left out whatever their state.
 */
const MOST_ITEMS = 5;

interface QualityCardProps {
  audit: PremiumQualityAudit | undefined;
  onOpenPlace?: (place: PremiumGuidancePlace) => void;
}

/** Shows the quality of the whole store by category. Each missing point leads to where it can be fixed. */
export function QualityCard({ audit, onOpenPlace }: QualityCardProps) {
  return (
    <PanelCard
      title="Calidad de publicacion"
      text={audit?.summary || "Revision local del builder."}
      aside={<ScoreBadge score={audit?.score} marks={{ "data-premium-builder-quality-score": "true" }} />}
      data-premium-builder-quality-audit="true"
    >
      {audit?.categories.map(({ id, label, score, items }) => (
        <section key={id} data-premium-builder-quality-category={id} className="border-line border-t pt-2">
          <h4 className="mb-1.5 flex justify-between gap-2 font-medium text-small">
            {label}
            <span className="text-muted tabular-nums">{score}%</span>
          </h4>
          <ul className="flex flex-col gap-1">
            {items.slice(0, MOST_ITEMS).map((item) => (
              <AuditRow key={item.id} tone={judgeItem(item)} marks={{ "data-premium-builder-quality-item": item.id }}>
                {item.complete ? (
                  item.label
                ) : (
                  <button
                    type="button"
                    onClick={() => onOpenPlace?.(item.place)}
                    className="text-left underline decoration-line underline-offset-4 hover:decoration-ink"
                  >
                    {item.label}
                  </button>
                )}
              </AuditRow>
            ))}
          </ul>
        </section>
      ))}
    </PanelCard>
  );
}

/**
 * Completeness is checked before severity, so a complete item is "good" even if it is "important".
 * An incomplete one warns only when it is "important".
 */
function judgeItem({ complete, severity }: PremiumQualityItem): DotTone {
  if (complete) return "good";
  return severity === "important" ? "warn" : "neutral";
}
