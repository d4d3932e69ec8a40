/*
 * Chooses and fills the form beside the canvas. The experience mode is looked at first: the simple
 * mode has one panel for everything, and only in the pro mode does `panel` decide. Design data
 * comes from `designed`, while the selection, the restore points and the function being written
 * come from the session. Forms keep no link to each other; what they report goes to `handlers`,
 * and the changed state returns here as new props. Summaries that one form needs are built in its
 * own case, so they cost nothing while another is open.
 */
import { useLayoutEffect, useRef } from "react";
import { findPremiumSection, getPremiumBuilderPage } from "../../store-design/documentPages";
import { buildPremiumStorePublicRoutes } from "../../store-design/publicRoutes";
import { getPremiumStoreSlug } from "../../store-design/storeLinks";
import { PremiumHistoryPanel } from "./drafts/PremiumHistoryPanel";
import { MAX_STORED_POINTS } from "./drafts/restorePointStorage";
import type { EditingSession } from "./editingSession";
import type { DesignedStore } from "./guidance/designedSite";
import { buildPremiumMaturityStudio } from "./guidance/maturity";
import { PremiumMaturityStudioPanel } from "./guidance/PremiumMaturityStudioPanel";
import { buildPremiumSafeCodeSummary } from "./guidance/safeCode";
import { PremiumBuilderInspector } from "./inspector/PremiumBuilderInspector";
import { SearchInspector } from "./inspector/SearchInspector";
import { listPageFunctions } from "./panels/customCodeDraft";
import { PremiumBuilderPagesPanel } from "./panels/PremiumBuilderPagesPanel";
import { PremiumBuilderSectionsPanel } from "./panels/PremiumBuilderSectionsPanel";
import { PremiumBuilderSimplePanel } from "./panels/PremiumBuilderSimplePanel";
import { PremiumCustomCodePanel } from "./panels/PremiumCustomCodePanel";
import { PremiumInsertPanel } from "./panels/PremiumInsertPanel";
import { PremiumTemplatesGallery } from "./templates/PremiumTemplatesGallery";
import type { BuilderHandlers } from "./useBuilderHandlers";

interface RightColumnProps {
  session: EditingSession;
  designed: DesignedStore;
  handlers: BuilderHandlers;
}

/** Shows the form of the chosen tool. Each form reports what was changed, and knows nothing of the other forms. */
export function RightColumn(props: RightColumnProps) {
  const column = useRef<HTMLElement>(null);
  const { panel, experienceMode } = props.session;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another tool is read from its beginning.
  useLayoutEffect(() => {
    // The `aside` stays mounted when its content changes, so it would keep its offset: after
    // scrolling 600 px down the layers, a long history would open 600 px down as well. A layout
    // effect runs before the browser paints, so no jump is seen.
    if (column.current) column.current.scrollTop = 0;
  }, [panel, experienceMode]);
  // The negative `tabIndex` lets code move the focus to the column without adding a stop for the
  // Tab key.
  return (
    <aside
      ref={column}
      data-premium-builder-right-inspector="true"
      tabIndex={-1}
      className="relative w-88 shrink-0 overflow-y-auto border-line border-l bg-surface outline-none"
    >
      <Tool {...props} />
    </aside>
  );
}

/**
 * Each form is a component of its own type, so a change of tool unmounts the previous form and
 * drops its local state. Whatever has to outlast that must be in the session.
 */
function Tool({ session, designed, handlers }: RightColumnProps) {
  const { builder, draft, store, catalog } = designed;
  const { panel, restorePoints, selectedId } = session;
  // Shared by the search form and the general inspector, so that both edit the same document and
  // put pictures under the same store.
  const inspector = { ...handlers, builder, catalog, mediaStoreId: store.id };
  // Comes before the switch so that a tool chosen earlier in the pro mode has no effect here.
  // `panel` itself isn't changed by this.
  if (session.experienceMode === "simple") {
    return (
      <PremiumBuilderSimplePanel {...handlers} builder={builder} draft={draft} store={store} mediaStoreId={store.id} />
    );
  }
  switch (panel) {
    case "insert":
      return <PremiumInsertPanel builder={builder} {...handlers} />;
    // A preview may exist without a template, so both that case and no preview at all give an
    // empty id, which marks no template as being tried.
    case "templates":
      return (
        <div className="p-4">
          <PremiumTemplatesGallery
            builder={builder}
            draft={draft}
            store={store}
            previewTemplateId={session.preview?.templateId ?? ""}
            onPreview={handlers.onPreviewTemplate}
            onCancelPreview={handlers.onCancelTemplate}
            onApply={handlers.onApplyTemplate}
          />
        </div>
      );
    // The routes are built from the current builder and draft, so they include edits that aren't
    // saved yet. The shortcut for products inserts a section of type "catalog" through the same
    // handler as the block tray.
    case "content":
      return (
        <PremiumBuilderPagesPanel
          {...handlers}
          builder={builder}
          catalog={catalog}
          storeName={draft.brand.name}
          activePage={getPremiumBuilderPage(builder)}
          publicRouteManifest={buildPremiumStorePublicRoutes(builder, getPremiumStoreSlug(store, draft))}
          onPageSelect={handlers.onSelectPage}
          onAddProductsSection={() => handlers.onInsertSection("catalog")}
        />
      );
    // The open state, the draft and the feedback belong to the session, so a half-written function
    // isn't lost just because this panel unmounts.
    case "code":
      return (
        <PremiumCustomCodePanel
          safeCodeSummary={buildPremiumSafeCodeSummary(builder, selectedId)}
          widgets={listPageFunctions(builder)}
          composerOpen={session.code.isOpen}
          draft={session.code.draft}
          feedback={session.code.feedback}
          onCreate={handlers.onCreateCode}
          onEdit={handlers.onEditCode}
          onCancel={handlers.onCancelCode}
          onDraftPatch={handlers.onCodePatch}
          onSave={handlers.onSaveCode}
          onRequestSupport={handlers.onRequestSupport}
        />
      );
    case "layers":
      return (
        <PremiumBuilderSectionsPanel
          builder={builder}
          selectedId={selectedId}
          onSelect={handlers.onSelect}
          onToggle={handlers.onSectionToggle}
          onReorder={handlers.onSectionMove}
          onDrop={handlers.onSectionDrop}
          onDuplicate={handlers.onSectionDuplicate}
          onRemove={handlers.onSectionRemove}
        />
      );
    case "maturity":
      return <PremiumMaturityStudioPanel studio={buildPremiumMaturityStudio(designed)} onAction={handlers.onAction} />;
    // The session may hold more points than are stored, so the count is capped: with a limit of
    // 10, 14 points would be reported as 10 and 4 as 4. The list itself still gets all of them.
    case "history":
      return (
        <PremiumHistoryPanel
          entries={restorePoints}
          currentDraft={draft}
          store={store}
          persistentHistoryCount={Math.min(restorePoints.length, MAX_STORED_POINTS)}
          onCreate={handlers.onCreateRestorePoint}
          onRestore={handlers.onRestore}
          onClearPersistentHistory={handlers.onClearHistory}
          onExportPortableDraft={handlers.onExportDraft}
          onImportPortableDraft={handlers.onImportDraft}
        />
      );
    case "seo":
      return (
        <div className="p-4">
          <SearchInspector {...inspector} />
        </div>
      );
    // "design" has no case of its own and ends here. An id whose section can't be found, for
    // example after its removal, is passed as empty, so the inspector isn't asked to edit a
    // section that doesn't exist.
    default:
      return (
        <div className="p-4">
          <PremiumBuilderInspector
            {...inspector}
            selectedId={findPremiumSection(builder, selectedId) ? selectedId : ""}
          />
        </div>
      );
  }
}
