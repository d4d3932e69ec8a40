/*
 * Renders a page with the buyers' own components and wraps its sections in frames for selecting
 * and editing. `useCanvasStore` turns the builder, the draft and the catalog into what those
 * components expect; the page's visible sections are then sorted into an announcement above the
 * header, the contents and the footer. Clicks are caught at the outermost element before anything
 * inside sees them: while editing they go on to the frames, and in a preview they become moves
 * between pages. Much of the code keeps props identical between renders, because the memoised
 * parts are redrawn as soon as one prop differs.
 */
import { Fragment, type MouseEvent, memo, useMemo, useRef } from "react";
import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import { ActiveCampaignsBanner } from "../../../catalog/storefront/merchandising/ActiveCampaignsBanner";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderSection, PremiumPublicSection } from "../../../store-design/builderSection";
import { listPremiumPageSections } from "../../../store-design/documentPages";
import type { getPremiumPageRoute } from "../../../store-design/editing/navigation";
import { buildPremiumPagePath } from "../../../store-design/navigation";
import { isPremiumPublicSectionType } from "../../../store-design/sectionTypes";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { useSecondTapGuard } from "../../../ui/gestures/useSecondTapGuard";
import { useSame } from "../../../ui/useSame";
import { findFrameSection } from "../../storefront/describeStorefront";
import { KitchenNews } from "../../storefront/KitchenNews";
import { PageFooter, PageHeader } from "../../storefront/PageEdges";
import { beginsWithAnnouncement } from "../../storefront/pageParts";
import { StoreLook } from "../../storefront/storeLook";
import { describeMenus } from "../../storefront/useStorePlace";
import { CanvasSection } from "./CanvasSection";
import { PremiumBuilderSectionFrame, type SelectSection } from "./PremiumBuilderSectionFrame";
import { findPressedTarget, listPreviewLinks, type PremiumPreviewTarget } from "./previewLinks";
import { buildPremiumCanvasSectionActions, type PremiumCanvasSectionHandlers } from "./sectionActions";
import { stillPage, useFewTabStops, useSelectionInSight } from "./stillPage";
import { STILL_BUYER, useCanvasStore } from "./useCanvasStore";
import "../../storefront/storefront.css";

/**
 * Includes the section handlers because the whole props object is handed on when the actions of
 * the selected section are built.
 */
interface CanvasPageProps extends PremiumCanvasSectionHandlers {
  builder: PremiumBuilder;
  draft: PremiumStoreConfig;
  catalog: StorefrontCatalog;
  route: ReturnType<typeof getPremiumPageRoute>;
  /** The id of the selected section; empty for none. */
  selectedId: string;
  /**
   * In a preview nothing is shown as selected, no section has actions, and a click follows links.
   */
  isPreview: boolean;
  onSelect: SelectSection;
  onImageEdit: (sectionId: string) => void;
  onPreviewNavigate: (target: PremiumPreviewTarget) => void;
}

/** Header and footer take longer to draw than most sections, and few edits concern them. */
const StillHeader = memo(PageHeader);
const StillFooter = memo(PageFooter);

/** Draws one page of the store in the same order as buyers see it. */
export function CanvasPage(props: CanvasPageProps) {
  const { builder, draft, catalog, route, selectedId, isPreview, onSelect, onImageEdit, onPreviewNavigate } = props;
  const { storefront, store, shop, goods } = useCanvasStore(builder, draft, catalog);
  const { theme } = storefront;
  const { storefrontStyle, palette } = theme;
  // Holds just the two theme values that the header and the footer need. An edit elsewhere in the
  // theme makes a new `theme`, but this object stays the same and both can skip drawing.
  const look = useMemo(() => ({ storefrontStyle, palette }), [storefrontStyle, palette]);
  const { designSystem: system } = builder.theme;
  const { deviceMode: device } = builder;
  // Passed to each memoised section, so a new object on every render would redraw them all.
  const design = useMemo(() => ({ system, device }), [system, device]);

  const shown = listPremiumPageSections(builder, route.pageId).filter(({ visible }) => visible);
  const header = findFrameSection(storefront, "header");
  const footer = findFrameSection(storefront, "footer");
  // Leaves out types that aren't drawn as page contents and narrows the type for `draw`. The order
  // of the page is kept.
  const parts = shown.filter((section): section is PremiumPublicSection => isPremiumPublicSectionType(section.type));
  // The first hero only, so the kitchen news appears once even on a page with two heroes.
  const cover = parts.find(({ type }) => type === "hero");
  // Either a section or a falsy value. In a style that begins with the announcement, a page of
  // hero, announcement and catalog is drawn as announcement, header, hero, catalog; the loop in
  // `main` skips this same object so that it isn't drawn twice.
  const first = beginsWithAnnouncement(storefrontStyle) && parts.find(({ type }) => type === "announcement");

  const path = buildPremiumPagePath(builder, route.pageId);
  const links = describeMenus(storefront, { basePath: "", path, hasCatalogPolicies: goods.hasPolicies });
  // The memoised header and footer compare `menus` by identity, and the spread makes a new object
  // on each render, so the value goes through `useSame` first. A preview replaces the header's
  // links alone.
  const menus = useSame(isPreview ? { ...links, headerLinks: listPreviewLinks(builder, route.pageId) } : links);

  // Actions are built for the selected section alone; the others get undefined and so keep equal
  // props. When the selection moves from A to B, these two change and the rest can be skipped,
  // provided that the caller passes stable `onSelect` and `onImageEdit` functions.
  const frame = (section: PremiumBuilderSection) => {
    const isSelected = section.id === selectedId && !isPreview;
    const actions = isSelected ? buildPremiumCanvasSectionActions(section, route.page.sectionIds, props) : undefined;
    return { isSelected, isPreview, onSelect, actions };
  };
  // Sets no key: in the list the surrounding Fragment carries it, and the announcement above the
  // header stands alone.
  const draw = (section: PremiumPublicSection) => (
    <CanvasSection
      {...frame(section)}
      section={section}
      store={store}
      shop={shop}
      design={design}
      onImageEdit={onImageEdit}
    />
  );
  const page = useRef<HTMLDivElement>(null);
  useFewTabStops(page);
  useSecondTapGuard();
  // A section that was just inserted is drawn a moment after it was selected.
  const isSelectionDrawn = shown.some(({ id }) => id === selectedId);
  // The id passed here goes from empty to the real one at the moment when the section appears, so
  // the hook sees a change just when there is something to bring into sight.
  useSelectionInSight(page, route.pageId, isSelectionDrawn ? selectedId : "");
  // Runs in the capture phase. The default action is cancelled in both modes, so a link or a form
  // can't lead away from the designer. Only a preview also stops the event, which keeps the page's
  // inner handlers from running; a press that hits no target then does nothing.
  const press = (event: MouseEvent) => {
    event.preventDefault();
    if (!isPreview) return;
    event.stopPropagation();
    const target = findPressedTarget(builder, route.pageId, event);
    if (target) onPreviewNavigate(target);
  };
  // A header or footer that is absent or hidden is left out together with its frame. The kitchen
  // news is `inert`, so it can be neither focused nor pressed. The notice for an empty page
  // depends on `parts`, so a visible header or footer doesn't prevent it.
  return (
    <StoreLook value={theme}>
      <div
        ref={page}
        tabIndex={-1}
        {...stillPage}
        onClickCapture={press}
        className={`outline-none ${storefront.pageClassName}`}
        style={storefront.pageStyle}
        data-premium-builder-page-surface="true"
        data-premium-builder-preview-page={route.pageId}
        data-premium-builder-preview-path={route.path}
        data-premium-builder-preview-device={device}
        data-premium-builder-theme-preview="true"
        data-premium-storefront-style={storefrontStyle}
        data-premium-design-motion={storefront.motion || "essential-only"}
      >
        {first && draw(first)}
        {header?.visible && (
          <PremiumBuilderSectionFrame section={header} {...frame(header)}>
            <StillHeader
              {...STILL_BUYER}
              store={store}
              look={look}
              menus={menus}
              section={header}
              onOpenCart={goods.isOrderingEnabled ? STILL_BUYER.onSearchStart : undefined}
            />
          </PremiumBuilderSectionFrame>
        )}
        <main>
          <ActiveCampaignsBanner campaigns={goods.campaigns} className="px-4 pt-3" />
          {parts.map((part) => (
            <Fragment key={part.id}>
              {part !== first && draw(part)}
              {part === cover && store.restaurantMode && (
                <div inert>
                  <KitchenNews catalog={catalog} menu={goods.menu} themeStyle={storefront.windowStyle} />
                </div>
              )}
            </Fragment>
          ))}
          {parts.length === 0 && <EmptyPage />}
        </main>
        {footer?.visible && (
          <PremiumBuilderSectionFrame section={footer} {...frame(footer)}>
            <StillFooter
              store={store}
              look={look}
              menus={menus}
              catalog={catalog}
              section={footer}
              isTrackingEnabled={goods.isTrackingEnabled}
            />
          </PremiumBuilderSectionFrame>
        )}
      </div>
    </StoreLook>
  );
}

/** Shown only in the designer: buyers get the usual first page in place of an empty one. */
const EmptyPage = () => (
  <p className="px-4 py-20 text-center text-current/75">
    Esta página no tiene secciones visibles: en su lugar, los compradores ven el inicio de siempre.
  </p>
);
