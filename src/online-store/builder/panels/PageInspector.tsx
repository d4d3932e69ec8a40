/*
 * Draws the side panel for one page of the store builder. It keeps no state: each field shows a
 * value from the active page, and an edit goes out through a callback with the page's id, to come
 * back as new props. What can't be read off the page itself, such as readiness, path and section
 * counts, is worked out from the whole document on each render. Address clashes come from the
 * route manifest that the parent hands in. The templates for the page are left to PageTemplates,
 * which gets the same builder and page id.
 */
import { Copy, Eye, Plus, Trash2 } from "lucide-react";
import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { countOf } from "../../../core/rules/text";
import { MAX_PAGES, type PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderPage } from "../../../store-design/builderPage";
import { isPremiumPageRemovable, type PremiumPageChanges } from "../../../store-design/editing/pages";
import { buildPremiumPageChecklist } from "../../../store-design/pageChecklist";
import type { PremiumStorePublicRoutes } from "../../../store-design/publicRoutes";
import { PremiumField, PremiumTextArea, PremiumTextInput } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard, PanelFigure, ReadinessBadge } from "../controls/panelParts";
import { CheckRow } from "../inspector/InspectorParts";
import { PageTemplates } from "./PageTemplates";

/**
 * The document arrives in three forms: builder, activePage and publicRouteManifest. They have to
 * describe the same state, since one card mixes the title from activePage, the path from builder
 * and the address warning from the manifest.
 */
export interface PageInspectorProps {
  builder: PremiumBuilder;
  storeName: string;
  /**
   * Just the lengths of the two lists are shown, with no filter by page, beside the page's own
   * section counts.
   */
  catalog: Pick<StorefrontCatalog, "items" | "categories">;
  activePage: PremiumBuilderPage;
  publicRouteManifest: PremiumStorePublicRoutes;
  /**
   * A patch carries just the edited field. SEO edits go out as { seo: { title } } or { seo: {
   * description } }, so the receiver has to merge inside seo as well, or typing a title would wipe
   * the description.
   */
  onPagePatch: (pageId: string, patch: PremiumPageChanges) => void;
  onPageDuplicate: (pageId: string) => void;
  onPageRemove: (pageId: string) => void;
  /**
   * Takes no page id, unlike the page callbacks, so the receiver has to decide which page gets the
   * section.
   */
  onAddProductsSection: () => void;
  onOpenPreviewPage: (pageId: string) => void;
  onApplyPagePreset: (pageId: string, templateId: string) => void;
}

/** Edits the active page: its name, its address and its search texts. It also shows what the page still needs. */
export function PageInspector(props: PageInspectorProps) {
  const { builder, storeName, catalog, activePage: page, publicRouteManifest } = props;
  const { onPagePatch, onPageDuplicate, onPageRemove, onOpenPreviewPage, onAddProductsSection, onApplyPagePreset } =
    props;
  // Looks the page up by id in builder, so activePage must belong to that document. The result
  // feeds the path and visible count in the heading, the readiness badge, two of the four figures
  // and the list of points.
  const checklist = buildPremiumPageChecklist(builder, page.id);
  // When the manifest has no route for the page, find gives undefined and no warning is shown.
  // With a route, the warning under the slug depends on duplicate_path alone; other reasons stay
  // silent there.
  const route = publicRouteManifest.routes.find(({ id }) => id === page.id);
  // The >= also covers a document that already holds more than MAX_PAGES. When true, it disables
  // the duplicate button and shows the note with the limit, while editing and removing stay
  // possible.
  const isFull = builder.pages.length >= MAX_PAGES;
  // Three rules of the page shape the form. A home page has its slug field disabled, a locked page
  // gets no visibility checkbox, and the delete button is left out unless isPremiumPageRemovable
  // allows it.
  return (
    <div data-premium-builder-page-inspector="true" className="contents">
      <PanelCard
        data-premium-builder-inspector-focus="content"
        title={
          <>
            <span className="block font-normal text-caption text-muted">Pagina seleccionada</span>
            {page.title}
          </>
        }
        text={`${checklist.path} · ${countOf(checklist.visibleSectionCount, "sección visible", "secciones visibles")}`}
        aside={
          <ReadinessBadge
            isReady={checklist.ok}
            labels={["Lista", "Revisar"]}
            data-premium-builder-page-readiness={page.id}
          />
        }
      >
        <PremiumField label="Titulo">
          <PremiumTextInput
            value={page.title}
            maxLength={90}
            onChange={({ target }) => onPagePatch(page.id, { title: target.value })}
          />
        </PremiumField>
        <PremiumField label="Slug">
          <PremiumTextInput
            value={page.slug}
            placeholder="productos"
            disabled={page.type === "home"}
            onChange={({ target }) => onPagePatch(page.id, { slug: target.value })}
          />
        </PremiumField>
        {route?.reasons.includes("duplicate_path") && (
          <p role="alert" className="text-small text-warn">
            Otra página ya usa esta dirección: quienes la abran verán la primera. Escribe otro slug.
          </p>
        )}
        {!page.locked && (
          <CheckRow
            label="Visible en preview y publicacion futura"
            checked={page.visible}
            onChange={(visible) => onPagePatch(page.id, { visible })}
          />
        )}
      </PanelCard>
      <PanelCard data-premium-builder-page-seo="true" title="SEO de pagina">
        <PremiumField label="Titulo SEO">
          <PremiumTextInput
            value={page.seo.title}
            maxLength={140}
            onChange={({ target }) => onPagePatch(page.id, { seo: { title: target.value } })}
          />
        </PremiumField>
        <PremiumField label="Descripcion SEO">
          <PremiumTextArea
            rows={3}
            value={page.seo.description}
            maxLength={220}
            onChange={({ target }) => onPagePatch(page.id, { seo: { description: target.value } })}
          />
        </PremiumField>
      </PanelCard>
      <PanelCard>
        <div className="grid grid-cols-2 gap-2">
          <PanelFigure label="Productos" value={catalog.items.length} />
          <PanelFigure label="Categorias" value={catalog.categories.length} />
          <PanelFigure label="Bloques" value={checklist.sectionCount} />
          <PanelFigure label="Publicos" value={checklist.publicSectionCount} />
        </div>
        <ul data-premium-builder-page-checklist="true" className="flex flex-col gap-1.5 text-small">
          {checklist.items.map(({ id, label, complete }) => (
            <li key={id} className="flex justify-between gap-2">
              <span className="min-w-0">{label}</span>
              <span className={complete ? "text-good" : "text-warn"}>{complete ? "OK" : "Pendiente"}</span>
            </li>
          ))}
        </ul>
        <PanelButton
          icon={Eye}
          data-premium-builder-open-page-preview="true"
          onClick={() => onOpenPreviewPage(page.id)}
        >
          Ver esta pagina en preview
        </PanelButton>
        <PanelButton
          icon={Copy}
          data-premium-builder-duplicate-page="true"
          disabled={isFull}
          onClick={() => onPageDuplicate(page.id)}
        >
          Duplicar pagina
        </PanelButton>
        {isPremiumPageRemovable(page) && (
          <PanelButton icon={Trash2} data-premium-builder-remove-page="true" onClick={() => onPageRemove(page.id)}>
            Eliminar pagina
          </PanelButton>
        )}
        {isFull && (
          <p className="text-caption text-muted">
            Limite de {MAX_PAGES} paginas preparado para controlar peso, rutas y publicacion.
          </p>
        )}
      </PanelCard>
      <PageTemplates builder={builder} storeName={storeName} onApplyPagePreset={onApplyPagePreset} pageId={page.id} />
      <PanelButton icon={Plus} onClick={onAddProductsSection}>
        Agregar bloque productos
      </PanelButton>
    </div>
  );
}
