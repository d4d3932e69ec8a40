import { getPremiumBuilderPage } from "../../../store-design/documentPages";
import { PremiumField, PremiumTextArea, PremiumTextInput } from "../controls/fields";
import { PanelHead } from "../controls/panelParts";
import { HealthCard } from "./audits/HealthCard";
import { PageReportCard } from "./audits/PageReportCard";
import { QualityCard } from "./audits/QualityCard";
import type { PremiumBuilderInspectorProps } from "./inspectorProps";

/** Edits what search engines show of the active page, and shows how ready the store is for visitors. */
export function PageSeo({ builder, onSeoPatch, onOpenPlace, ...audits }: PremiumBuilderInspectorProps) {
  const page = getPremiumBuilderPage(builder);
  return (
    // The key separates the pages' fields, so that the letters typed last are still saved for the page they belong to.
    <div key={page.id} data-premium-builder-inspector="seo" className="flex min-w-0 flex-col gap-4">
      <PanelHead eyebrow="SEO" title={page.title || "Pagina"} />
      <PremiumField label="Titulo SEO">
        <PremiumTextInput value={page.seo.title} onChange={({ target }) => onSeoPatch({ title: target.value })} />
      </PremiumField>
      <PremiumField label="Descripcion SEO">
        <PremiumTextArea
          rows={3}
          value={page.seo.description}
          onChange={({ target }) => onSeoPatch({ description: target.value })}
        />
      </PremiumField>
      <QualityCard audit={audits.qualityAudit} onOpenPlace={onOpenPlace} />
      <PageReportCard audit={audits.seoAccessibilityAudit} page={page} />
      <HealthCard check={audits.healthCheck} />
      <div className="text-small">
        <p className="font-medium">Indexacion controlada</p>
        <p className="text-muted">
          El builder no fuerza indexacion. Publicar sigue respetando noindex, dominio verificado y gates premium.
        </p>
      </div>
    </div>
  );
}
