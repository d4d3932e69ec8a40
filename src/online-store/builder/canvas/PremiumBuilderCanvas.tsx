import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { listPremiumPublicPages } from "../../../store-design/documentPages";
import { getPremiumPageRoute } from "../../../store-design/editing/navigation";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { premiumBuilderViewports } from "../builderTables";
import { CanvasPage } from "./CanvasPage";
import { DeviceWindow } from "./DeviceWindow";
import type { SelectSection } from "./PremiumBuilderSectionFrame";
import type { PremiumPreviewTarget } from "./previewLinks";
import type { PremiumCanvasSectionHandlers } from "./sectionActions";

interface PremiumBuilderCanvasProps extends PremiumCanvasSectionHandlers {
  /** The owner's design, or what a template would make of it while that is previewed. */
  builder: PremiumBuilder;
  catalog: StorefrontCatalog;
  premiumConfig: PremiumStoreConfig;
  /** The id of the selected section; empty for none. */
  selectedId: string;
  /** Called with an empty id when nothing is selected any more. */
  onSelect: SelectSection;
  onImageEdit: (sectionId: string) => void;
  previewMode?: boolean;
  /** The id of the previewed page; empty for the page that the owner is working on. */
  previewPageId?: string;
  onPreviewNavigate: (target: PremiumPreviewTarget) => void;
}

/** The middle of the designer: a page as buyers see it, on which the owner presses what they want to change. */
export function PremiumBuilderCanvas(props: PremiumBuilderCanvasProps) {
  const { builder, catalog, premiumConfig, previewMode = false, previewPageId = "", onSelect, ...page } = props;
  const { deviceMode } = builder;
  const route = getPremiumPageRoute(builder, previewPageId);
  const viewport = premiumBuilderViewports.find(({ id }) => id === deviceMode) ?? premiumBuilderViewports[0];
  return (
    // biome-ignore lint/a11y: without a mouse nobody misses it
    <div
      data-premium-builder-canvas="true"
      data-premium-builder-studio-canvas="true"
      data-premium-builder-preview-device={deviceMode}
      onClick={previewMode ? undefined : () => onSelect("", "content")}
      className="flex size-full min-h-0 flex-col gap-3 overflow-auto bg-surface-2 p-4"
    >
      {previewMode && <PreviewBar builder={builder} route={route} onPreviewNavigate={page.onPreviewNavigate} />}
      <DeviceWindow
        title={`Página "${route.label}" de la tienda`}
        widthPx={readScreenWidth(builder)}
        mostPx={viewport?.canvasWidth ?? 1_040}
      >
        <CanvasPage
          {...page}
          builder={builder}
          catalog={catalog}
          route={route}
          onSelect={onSelect}
          draft={premiumConfig}
          isPreview={previewMode}
        />
      </DeviceWindow>
    </div>
  );
}

/**
 * Returns the document's own width when it suits the kind of screen, otherwise the usual one: the store's pages
 * recognise the kind of screen by its width.
 */
function readScreenWidth({ deviceMode, responsive }: PremiumBuilder): number {
  const { least, most, usual } = SCREENS[deviceMode];
  const { canvasWidth } = responsive[deviceMode];
  return canvasWidth >= least && canvasWidth <= most ? canvasWidth : usual;
}

const SCREENS = {
  desktop: { least: 1_024, most: 1_920, usual: 1_280 },
  tablet: { least: 768, most: 1_023, usual: 820 },
  mobile: { least: 320, most: 767, usual: 390 },
};

interface PreviewBarProps extends Pick<PremiumBuilderCanvasProps, "builder" | "onPreviewNavigate"> {
  route: ReturnType<typeof getPremiumPageRoute>;
}

function PreviewBar({ builder, route, onPreviewNavigate }: PreviewBarProps) {
  const show = (pageId: string) => {
    const { path } = getPremiumPageRoute(builder, pageId);
    onPreviewNavigate({ ok: true, pageId, sectionId: "", path });
  };
  return (
    <div
      data-premium-builder-private-preview="true"
      className="mx-auto flex w-full max-w-[1040px] flex-wrap items-center gap-x-4 gap-y-2 rounded-card border border-line bg-surface px-3 py-2"
    >
      <p className="text-small">
        <span className="block font-semibold text-caption text-muted uppercase tracking-wide">Preview privado</span>
        {route.label} <span className="text-muted">{route.path}</span>
      </p>
      <nav aria-label="Páginas del preview" className="flex min-w-0 flex-1 flex-wrap justify-end gap-1">
        {listPremiumPublicPages(builder).map(({ id, title }) => (
          <button
            key={id}
            type="button"
            aria-current={id === route.pageId ? "page" : undefined}
            onClick={() => show(id)}
            className="min-h-8 rounded-control px-2.5 font-medium text-small hover:bg-surface-2 aria-[current]:bg-chosen aria-[current]:text-on-chosen"
          >
            {title}
          </button>
        ))}
      </nav>
    </div>
  );
}
