/*
 * Builds the builder's panel for pages as one column: the public addresses, the list of pages, the
 * inspector of the active page and the editor of the header menu. It keeps no state of its own.
 * The document, the active page and the route manifest come in as props, and edits leave through
 * callbacks. A press on a row only reports the page's id; the highlight and the inspector move
 * once the parent passes another active page.
 */
import type { PremiumBuilderPage } from "../../../store-design/builderPage";
import type { PremiumStorePublicRoutes } from "../../../store-design/publicRoutes";
import { PanelCard, PanelHead, ReadinessBadge } from "../controls/panelParts";
import { HeaderMenuEditor, type HeaderMenuEditorProps } from "./HeaderMenuEditor";
import { PageInspector, type PageInspectorProps } from "./PageInspector";

/**
 * The panel takes everything the inspector needs because it spreads its whole props into it. The
 * menu editor adds just its patch callback, since its builder and active page are already among
 * the inspector's props.
 */
interface PremiumBuilderPagesPanelProps extends PageInspectorProps, Pick<HeaderMenuEditorProps, "onNavigationPatch"> {
  onPageSelect: (pageId: string) => void;
}

/** Edits the store's pages, their search texts and the menu. */
export function PremiumBuilderPagesPanel(props: PremiumBuilderPagesPanelProps) {
  const { builder, activePage, publicRouteManifest, onPageSelect, onNavigationPatch } = props;
  return (
    <div data-premium-builder-pages-panel="true" className="flex flex-col gap-4 p-4">
      <PanelHead
        eyebrow="Paginas y navegacion"
        title="Arquitectura del sitio"
        text="Las páginas de tu tienda web, sus direcciones y el menú que lleva a ellas."
      />
      <PublicRoutes manifest={publicRouteManifest} />
      <PanelCard title="Paginas">
        <ul className="flex flex-col gap-1">
          {builder.pages.map((page) => (
            <li key={page.id}>
              <PageRow page={page} isActive={page.id === activePage.id} onSelect={onPageSelect} />
            </li>
          ))}
        </ul>
      </PanelCard>
      {/* The key separates the pages' fields, so that what is typed for one never reaches another. */}
      <PageInspector {...props} key={activePage.id} />
      <HeaderMenuEditor builder={builder} activePage={activePage} onNavigationPatch={onNavigationPatch} />
    </div>
  );
}

/**
 * Shows the manifest as it comes, without working anything out. The badge follows allPrepared and
 * the word beside a route follows that route's ok, so whoever builds the manifest must keep the
 * two in agreement. The mode and the status reach the page only as data attributes.
 */
function PublicRoutes({ manifest }: { manifest: PremiumStorePublicRoutes }) {
  const { mode, allPrepared, routes } = manifest;
  return (
    <PanelCard
      data-premium-builder-public-routes-manifest="true"
      data-premium-builder-public-routes-mode={mode}
      title="Direcciones públicas"
      text="Los compradores las abren cuando publicas el diseño y después el catálogo."
      aside={<ReadinessBadge isReady={allPrepared} labels={["Preparado", "Revisar"]} />}
    >
      <ul data-premium-builder-public-routes-list="true" className="flex flex-col gap-2">
        {routes.map(({ id, title, status, ok, publicPath }) => (
          <li key={id} data-premium-builder-public-route={id} data-premium-builder-public-route-status={status}>
            <span className="flex justify-between gap-2 text-small">
              <span className="min-w-0 break-words font-medium">{title}</span>
              <span className={ok ? "text-good" : "text-warn"}>{ok ? "OK" : "Pendiente"}</span>
            </span>
            <span className="block break-all text-caption text-muted">{publicPath}</span>
          </li>
        ))}
      </ul>
    </PanelCard>
  );
}

interface PageRowProps {
  page: PremiumBuilderPage;
  isActive: boolean;
  onSelect: (pageId: string) => void;
}

/**
 * Falls back to "Pagina" for an empty title and to "inicio" for an empty slug, so a hidden page
 * without a slug reads "/inicio", then its type, then "oculta". A locked page gets the "Base" mark
 * but can still be selected.
 */
function PageRow({ page: { id, title, slug, type, locked, visible }, isActive, onSelect }: PageRowProps) {
  return (
    <button
      type="button"
      aria-current={isActive ? "page" : undefined}
      onClick={() => onSelect(id)}
      className="flex min-h-11 w-full items-center justify-between gap-2 rounded-control px-2.5 py-1.5 text-left hover:bg-surface-2 aria-[current]:bg-chosen aria-[current]:text-on-chosen"
    >
      <span className="min-w-0">
        <span className="block truncate font-medium text-small">{title || "Pagina"}</span>
        <span className="block truncate text-caption opacity-70">
          /{slug || "inicio"} · {type}
          {visible ? "" : " · oculta"}
        </span>
      </span>
      {locked && <span className="shrink-0 rounded-full border border-current px-2 text-caption">Base</span>}
    </button>
  );
}
