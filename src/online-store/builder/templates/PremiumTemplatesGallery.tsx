/*
 * Lists the store templates as cards and opens a detailed preview below the chosen one. The parent
 * owns the choice: a click reports an id through onPreview, it returns as previewTemplateId, and
 * the preview is then computed from the builder, draft and store. Applying and cancelling are
 * passed up in the same way, so nothing is changed here.
 */
import { Fragment, useMemo } from "react";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { PanelButton } from "../controls/PanelButton";
import { PanelHead } from "../controls/panelParts";
import { previewPremiumTemplate } from "./previewTemplate";
import { listPremiumTemplates } from "./storeTemplates";
import { TemplateMiniature } from "./TemplateMiniature";
import { TemplatePreviewCard } from "./TemplatePreviewCard";

interface PremiumTemplatesGalleryProps {
  /**
   * Handed to the preview together with draft, as the state that the template is compared with.
   */
  builder: PremiumBuilder;
  /** The configuration that is being edited. */
  draft: PremiumStoreConfig;
  store: StoreRecord;
  /** The id of the previewed template; empty for none. */
  previewTemplateId: string;
  onPreview: (templateId: string) => void;
  /**
   * Called by the cancel button and also after a template was applied.
   */
  onCancelPreview: () => void;
  onApply: (templateId: string) => void;
}

/**
 * Read once when the module loads and shared by every rendering, since the list doesn't depend on
 * the store.
 */
const templates = listPremiumTemplates();

/** Offers templates for whole stores. A preview changes nothing. */
export function PremiumTemplatesGallery({
  builder,
  draft,
  store,
  previewTemplateId,
  onPreview,
  onCancelPreview,
  onApply,
}: PremiumTemplatesGalleryProps) {
  // Recomputed when the builder, draft or store is replaced, so an open preview follows further
  // edits. An unknown id gives null, just like an empty one, and then no card is marked or
  // expanded.
  const preview = useMemo(
    () => (previewTemplateId ? previewPremiumTemplate(builder, previewTemplateId, draft, store) : null),
    [builder, previewTemplateId, draft, store],
  );
  // Applying also ends the preview; otherwise the card would stay open and compare the template
  // with a store that already has it.
  const apply = (templateId: string) => {
    onApply(templateId);
    onCancelPreview();
  };
  return (
    <section data-premium-builder-templates="true" className="flex flex-col gap-3">
      <PanelHead
        eyebrow="Plantillas premium"
        title="Puntos de partida profesionales"
        text="Mira el diseno completo antes de aplicarlo. Las plantillas cambian la organizacion, los textos y el estilo visual; no borran productos, categorias ni datos comerciales."
      />
      {templates.map((template) => {
        // These counts belong to the template itself. How they relate to the current store is told
        // by the preview card.
        const { id, name, description, tone, pageCount, sectionCount } = template;
        return (
          <Fragment key={id}>
            <article
              data-premium-builder-template-card={id}
              className={`flex flex-col gap-2 rounded-card border p-3 ${id === preview?.id ? "border-ink" : "border-line"}`}
            >
              <TemplateMiniature {...template} />
              <h3 className="font-semibold text-small">{name}</h3>
              <p className="text-muted text-small">{description}</p>
              <ul className="flex flex-wrap gap-1">
                {[tone, `${pageCount} paginas`, `${sectionCount} secciones en inicio`].map((fact) => (
                  <li key={fact} className="rounded-full bg-surface-2 px-2 py-0.5 text-caption text-muted">
                    {fact}
                  </li>
                ))}
              </ul>
              <PanelButton aria-pressed={id === preview?.id} onClick={() => onPreview(id)}>
                Vista previa
              </PanelButton>
            </article>
            {id === preview?.id && (
              <TemplatePreviewCard preview={preview} onCancel={onCancelPreview} onApply={() => apply(id)} />
            )}
          </Fragment>
        );
      })}
    </section>
  );
}
