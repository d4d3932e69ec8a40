/*
 * Picks one page's report out of the audit and shows it below the audit's overall label and score.
 * The badge therefore rates the whole audit, while the percentage beside the page title belongs to
 * the single report. Without an audit, fallback texts and zeros fill the card.
 */
import type { PremiumBuilderPage } from "../../../../store-design/builderPage";
import { PanelCard } from "../../controls/panelParts";
import type { PremiumSeoAccessibilityAudit } from "../../guidance/seoAudit";
import { CheckRows, ScoreBadge } from "./AuditParts";

const MOST_PENDING = 5;
/**
 * Used only when nothing is pending. A single pending check is thus shown alone, without the
 * finished ones.
 */
const MOST_DONE = 4;

interface PageReportCardProps {
  audit: PremiumSeoAccessibilityAudit | undefined;
  page: PremiumBuilderPage;
}

/**
 * Shows the report of one page. A hidden page has none, since visitors never see it: then the first page's report is
 * shown.
 */
export function PageReportCard({ audit, page }: PageReportCardProps) {
  const reports = audit?.pageReports ?? [];
  // Still undefined when there are no reports at all. The heading then uses the title of the given
  // page; otherwise it prefers the report's own title, so it names the page the checks belong to.
  const report = reports.find(({ id }) => id === page.id) ?? reports[0];
  const { checks = [], pending = [] } = report ?? {};
  return (
    <PanelCard
      title="SEO y accesibilidad por pagina"
      text={
        <>
          <span className="block">{audit?.label || "Revision de pagina"}</span>
          {audit?.summary || "Checklist local por pagina visible."}
        </>
      }
      aside={<ScoreBadge score={audit?.score} marks={{ "data-premium-builder-seo-accessibility-score": "true" }} />}
      data-premium-builder-seo-accessibility="true"
    >
      <section data-premium-builder-seo-accessibility-page={report?.id ?? ""} className="border-line border-t pt-2">
        <h4 className="flex justify-between gap-2 font-medium text-small">
          <span className="min-w-0 truncate">{report?.title || page.title}</span>
          <span className="text-muted tabular-nums">{report?.score ?? 0}%</span>
        </h4>
        <p className="mb-1.5 break-words text-caption text-muted">{report?.path || "/"}</p>
        <CheckRows
          mark="data-premium-builder-seo-accessibility-item"
          checks={pending.length > 0 ? pending.slice(0, MOST_PENDING) : checks.slice(0, MOST_DONE)}
        />
      </section>
    </PanelCard>
  );
}
