/*
 * Lists page templates for one page and shows the effect of a chosen one before it is applied.
 * Pressing a template's preview button stores its id; the next render computes the preview from
 * that id and the current document, and TemplatePreview draws it below the list. Applying hands
 * the page id and the template id to the parent and closes the preview, while cancelling just
 * closes it. The document itself is not changed here.
 */
import { useState } from "react";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import {
  listPremiumPageTemplates,
  type PremiumPageTemplatePreview,
  previewPremiumPageTemplate,
} from "../../../store-design/templates/applyPageTemplate";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard, PanelFigure } from "../controls/panelParts";
import { SectionSummary } from "../controls/SectionSummary";

interface PageTemplatesProps {
  builder: PremiumBuilder;
  storeName: string;
  /**
   * The list and the preview are both computed for this page, and it is the page named when a
   * template is applied.
   */
  pageId: string;
  /**
   * Gets two ids and not the computed preview, so the receiver has to build the new page from the
   * document itself.
   */
  onApplyPagePreset: (pageId: string, templateId: string) => void;
}

/** Offers whole pages to begin with. Nothing changes before the owner has seen what a template would do. */
export function PageTemplates({ builder, storeName, pageId, onApplyPagePreset }: PageTemplatesProps) {
  // Holds the id alone, with the empty string for no preview. Keeping the computed preview instead
  // would leave old counts on screen after an edit to the document.
  const [previewedId, setPreviewedId] = useState("");
  const templates = listPremiumPageTemplates(builder, pageId);
  // Runs again on each render while an id is set, so the preview follows changes to builder and
  // storeName. Without an id it is undefined and the preview part is left out.
  const preview = previewedId ? previewPremiumPageTemplate(builder, pageId, previewedId, storeName) : undefined;
  // This return has to stay below useState, since React needs the same hooks on each render. With
  // no templates the whole card goes, title included.
  if (templates.length === 0) return null;
  const close = () => setPreviewedId("");
  return (
    <PanelCard
      data-premium-builder-page-presets="true"
      title="Plantillas de pagina"
      text="Reordena esta pagina con bloques recomendados. No borra productos ni datos comerciales."
    >
      {templates.map(({ id, name, description, sectionCount, createsSections }) => (
        <div
          key={id}
          data-premium-builder-page-preset={id}
          className={`flex flex-col gap-2 rounded-control border p-2.5 ${id === previewedId ? "border-ink" : "border-line"}`}
        >
          <p className="font-medium text-small">{name}</p>
          <p className="text-caption text-muted">{description}</p>
          <p className="text-caption text-muted">
            {sectionCount} bloques - {createsSections} nuevos
          </p>
          <PanelButton data-premium-builder-open-page-preset-preview={id} onClick={() => setPreviewedId(id)}>
            Vista previa
          </PanelButton>
        </div>
      ))}
      {preview && (
        <TemplatePreview
          preview={preview}
          onCancel={close}
          onApply={() => {
            // The preview's own id goes out as the template id, together with the page that the
            // preview was computed for.
            onApplyPagePreset(pageId, preview.id);
            // Clears the choice right after the call, without waiting for a result, so the preview
            // closes even when the parent leaves the document as it was.
            close();
          }}
        />
      )}
    </PanelCard>
  );
}

/**
 * The preview holds no state: its two buttons just report, and PageTemplates decides what follows.
 */
interface TemplatePreviewProps {
  preview: PremiumPageTemplatePreview;
  onCancel: () => void;
  onApply: () => void;
}

function TemplatePreview({ preview, onCancel, onApply }: TemplatePreviewProps) {
  // The sections are those of the page after the change, and removedSections are those that would
  // leave it. An empty SEO text falls back to a "Sin ..." line, because || treats "" as missing. A
  // section whose mode is "new" is noted as "nuevo", the others as "existente".
  const { id, name, description, impact, seo, sections, removedSections } = preview;
  // The key of a listed section joins its order and id, so entries that share an id but not an
  // order still get different keys.
  return (
    <div data-premium-builder-page-preset-preview={id} className="flex flex-col gap-3 border-line border-t pt-3">
      <div>
        <p className="text-caption text-muted">Preview de plantilla</p>
        <p className="font-medium text-small">{name}</p>
        <p className="text-caption text-muted">{description}</p>
        <p className="text-caption text-muted">{preview.sectionCount} bloques</p>
      </div>
      <div data-premium-builder-page-preset-impact="true" className="grid grid-cols-4 gap-1.5">
        <PanelFigure label="Actual" value={impact.currentSectionCount} />
        <PanelFigure label="Final" value={impact.finalSectionCount} />
        <PanelFigure label="Nuevos" value={impact.createsSections} />
        <PanelFigure label="Salen" value={impact.removesFromPage} />
      </div>
      <div data-premium-builder-page-preset-comparison="true" className="text-caption text-muted">
        <p className="font-medium text-ink">Comparacion segura</p>
        <p>
          Conserva {impact.keepsFromCurrent} bloques actuales y crea {impact.createsSections}. Las secciones que salen
          no se borran del builder.
        </p>
        {removedSections.length > 0 ? (
          <ul data-premium-builder-page-preset-removed-sections="true">
            {removedSections.map((section) => (
              <li key={section.id}>Sale: {section.label}</li>
            ))}
          </ul>
        ) : (
          <p>No saca bloques actuales de esta pagina.</p>
        )}
      </div>
      <div className="text-caption text-muted">
        <p className="font-medium text-ink">SEO propuesto</p>
        <p>{seo.title || "Sin titulo"}</p>
        <p className="line-clamp-2">{seo.description || "Sin descripcion"}</p>
      </div>
      <ol data-premium-builder-page-preset-preview-sections="true" className="flex flex-col gap-2">
        {sections.map(({ id: sectionId, type, label, order, mode }) => (
          <li key={`${order}-${sectionId}`}>
            <SectionSummary type={type} order={order} name={label} note={mode === "new" ? "nuevo" : "existente"} />
          </li>
        ))}
      </ol>
      <div className="grid grid-cols-2 gap-2">
        <PanelButton data-premium-builder-cancel-page-preset-preview="true" onClick={onCancel}>
          Cancelar
        </PanelButton>
        <QuorviPrimaryButton data-premium-builder-apply-page-preset="true" onClick={onApply}>
          Aplicar plantilla
        </QuorviPrimaryButton>
      </div>
    </div>
  );
}
