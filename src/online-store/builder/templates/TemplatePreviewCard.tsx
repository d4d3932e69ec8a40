/*
 * Shows the outcome of a template that was computed beforehand, without computing or changing a
 * design itself. Figures for the home page come first, then those for the whole site with its
 * pages, then the look and the first proposed sections. The two buttons hand the decision back to
 * the parent, which also decides when the card disappears.
 */
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { PanelCard, PanelFigure } from "../controls/panelParts";
import { SectionSummary } from "../controls/SectionSummary";
import { PaletteSwatches } from "./PaletteSwatches";
import type { PremiumTemplatePreview } from "./previewTemplate";

/**
 * Limits the list of sections but not the figures: with nine proposed sections, "Final" says 9
 * while the list ends after the eighth.
 */
const MOST_SECTIONS = 8;

interface TemplatePreviewCardProps {
  /**
   * Must be present: the gallery renders the card only once a preview exists for that template.
   */
  preview: PremiumTemplatePreview;
  onCancel: () => void;
  /**
   * The card doesn't close itself. The gallery passes a function that applies the template and
   * then ends the preview.
   */
  onApply: () => void;
}

/** The card opens below its template, which may be the last one in sight. */
const bringIntoSight = (card: HTMLElement | null) => card?.scrollIntoView?.({ block: "nearest" });

/** Summarises in figures what the canvas shows, and lets the owner apply or cancel the template. */
export function TemplatePreviewCard({ preview, onCancel, onApply }: TemplatePreviewCardProps) {
  // The figures of current and proposed are linked by what is added and removed: 9 sections, 2 new
  // and 2 leaving, make 9 again. When changedLooks is empty, its joined text is empty too, and the
  // card says that only the arrangement of blocks changes. With "paleta" and "botones" it reads
  // "Cambia paleta, botones."
  const { current, proposed, siteKit, changedLooks } = preview;
  // The ref callback is defined outside the component and so keeps its identity. React therefore
  // runs it when the card appears, and with null when it goes, but not on updates; an inline
  // function would scroll the panel again at every rendering. The optional call on scrollIntoView
  // matters in jsdom, which doesn't implement that method.
  return (
    <div
      ref={bringIntoSight}
      data-premium-builder-template-preview={preview.id}
      className="flex flex-col gap-3 rounded-card border border-ink p-3"
    >
      <header>
        <p className="text-caption text-muted">Vista previa activa en el centro</p>
        <h3 className="font-semibold text-body">{preview.name}</h3>
        <p className="text-muted text-small">{preview.description}</p>
        <p className="text-caption text-muted">{preview.tone}</p>
      </header>
      <div className="grid grid-cols-4 gap-1.5">
        <PanelFigure label="Actual" value={current.homeSectionCount} />
        <PanelFigure label="Final" value={proposed.homeSectionCount} />
        <PanelFigure label="Nuevos" value={preview.addsToHome} />
        <PanelFigure label="Salen" value={preview.removesFromHome} />
      </div>
      <PanelCard
        title={`Kit multipagina · ${siteKit.name}`}
        text="Redistribuye contenido, navegacion y SEO; conserva productos y paginas personalizadas."
        aside={<QuorviStatusBadge label={`v${siteKit.version}`} />}
      >
        <div className="grid grid-cols-2 gap-1.5">
          <PanelFigure label="Actuales" value={current.pageCount} />
          <PanelFigure label="Finales" value={proposed.pageCount} />
          <PanelFigure label="Recompuestas" value={preview.pagesRecomposed.length} />
          <PanelFigure label="Estado" value="Borrador" />
        </div>
        <ul className="flex flex-col gap-1.5 text-small">
          {preview.pages.map(({ id, title, sectionCount, seoReady }) => (
            <li key={id} className="flex items-center gap-2">
              <span className="min-w-0 flex-1 truncate">{title}</span>
              <span className="text-caption text-muted">{sectionCount} bloques</span>
              <span
                role="img"
                aria-label={seoReady ? "SEO preparado" : "SEO pendiente"}
                title={seoReady ? "SEO preparado" : "SEO pendiente"}
                className={`size-2 rounded-full ${seoReady ? "bg-good" : "bg-warn"}`}
              />
            </li>
          ))}
        </ul>
        <p className="text-caption text-muted">Presentacion: {siteKit.presentation.join(" · ")}.</p>
      </PanelCard>
      <PanelCard
        title="Tema visual"
        text={`Cambia ${changedLooks.join(", ") || "solo la organizacion de bloques"}. El estado queda en borrador.`}
        aside={<PaletteSwatches palette={preview.palette} />}
      />
      <ol className="flex flex-col gap-1.5">
        {preview.proposedSections.slice(0, MOST_SECTIONS).map(({ id, type, label, order }) => (
          <li key={id}>
            <SectionSummary type={type} order={order} name={label} />
          </li>
        ))}
      </ol>
      <p className="text-caption text-muted">
        No publica, no indexa y no escribe remoto hasta que guardes/publices desde el flujo normal.
      </p>
      <div className="sticky bottom-0 -mx-3 -mb-3 grid grid-cols-[1fr_1.6fr] gap-2 rounded-b-card border-line border-t bg-surface p-3">
        <QuorviSecondaryButton onClick={onCancel}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={onApply}>Aplicar plantilla</QuorviPrimaryButton>
      </div>
    </div>
  );
}
