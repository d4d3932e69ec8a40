/*
 * Scores one section and lists its checks with a mark for done or pending. SectionReview only
 * hands on a deferred copy of the section, and the memoized Review does the scoring. The split
 * matters: while someone types, React first renders with the previous section, Review sees equal
 * props and is skipped, and the new section is scored in a later render that can be interrupted.
 */
import { Check, Circle } from "lucide-react";
import { memo, useDeferredValue } from "react";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import { PanelCard, ReadinessBadge } from "../controls/panelParts";
import { getPremiumSectionMaturity } from "../guidance/sectionMaturity";

/**
 * The limit itself counts as solid: at 80 the badge is positive and the list starts collapsed, at
 * 79 the list is open.
 */
const SOLID_FROM = 80;
/**
 * Cuts only the rows, in the order they arrive. With 7 checks the card lists 5, while the text
 * above still counts out of 7.
 */
const MOST_CHECKS = 5;

interface SectionReviewProps {
  section: PremiumBuilderSection;
  builder: PremiumBuilder;
}

/** Shows what the section still lacks. It is checked after the typing was drawn. */
export function SectionReview({ section, builder }: SectionReviewProps) {
  // Only the device mode is passed on, not the builder, which would be a new prop after edits
  // elsewhere and make memo useless. The mode isn't deferred, so switching devices takes effect at
  // once.
  return <Review section={useDeferredValue(section)} deviceMode={builder.deviceMode} />;
}

interface ReviewProps extends Pick<SectionReviewProps, "section"> {
  deviceMode: PremiumBreakpoint;
}

const Review = memo(function Review({ section, deviceMode }: ReviewProps) {
  const maturity = getPremiumSectionMaturity(section, { deviceMode });
  const { checks, completeCount, totalCount, score, hasResponsiveOverride } = maturity;
  const isSolid = score >= SOLID_FROM;
  const deviceView = hasResponsiveOverride ? "personalizada" : "predeterminada";
  return (
    <PanelCard
      title="Revision de la seccion"
      text={
        <>
          <span className="block font-medium text-ink">{score}% listo</span>
          {completeCount}/{totalCount} puntos listos. Vista por dispositivo {deviceView}.
        </>
      }
      aside={<ReadinessBadge isReady={isSolid} labels={["Solida", "Revisar"]} />}
      data-premium-builder-section-maturity-guide="true"
      data-premium-builder-section-maturity-score={score}
    >
      {/* Collapsed when little is left to do, so that the section's own fields are in sight sooner. */}
      <details open={!isSolid} className="text-small">
        <summary className="cursor-pointer text-muted hover:text-ink">Puntos revisados</summary>
        <ul className="mt-1.5 flex flex-col gap-1">
          {checks.slice(0, MOST_CHECKS).map(({ id, label, complete }) => (
            <li key={id} data-premium-builder-section-maturity-item={id} className="flex items-center gap-2">
              {complete ? (
                <Check size={14} aria-label="Listo" className="shrink-0 text-good" />
              ) : (
                <Circle size={14} aria-label="Pendiente" className="shrink-0 text-muted" />
              )}
              <span className={complete ? "text-muted" : ""}>{label}</span>
            </li>
          ))}
        </ul>
      </details>
    </PanelCard>
  );
});
