/*
 * Keeps the designer together around one editing session. `useBuilderHandlers` supplies the
 * session and the handlers, the component subscribes to the session, and from its state it derives
 * the builder document, the readiness list and the section whose picture is being framed. These go
 * down as props to the toolbar, the canvas, the block tray, the right column and the dialogs, and
 * edits come back through `handlers` into a new state and another render. On a screen without
 * enough room a gate takes the place of the editing area, while the session goes on.
 */
import { useEffect, useMemo } from "react";
import { useStore } from "zustand";
import { findPremiumSection, getPremiumBuilderPage } from "../../store-design/documentPages";
import { validatePremiumBuilderForPublish } from "../../store-design/editing/publication";
import { useUnloadWarning } from "../../store-settings/unsavedSettings";
import { useIsRoomyScreen } from "../../ui/useIsWideScreen";
import { BuilderRail } from "./BuilderRail";
import { BuilderToolbar } from "./BuilderToolbar";
import { writePremiumBuilderTrayCollapsed } from "./builderPreferences";
import type { PremiumStoreBuilderProps } from "./builderProps";
import { EditSteps } from "./controls/oneStep";
import { DesignedPage } from "./DesignedPage";
import { LostDesignOffer } from "./drafts/LostDesignOffer";
import { useLostDesign } from "./drafts/useLostDesign";
import { describeStatus, getSessionBuilder, isDraftChanged } from "./editingSession";
import { AssistantCorner } from "./guidance/AssistantCorner";
import { PremiumPublishReviewDialog } from "./guidance/PremiumPublishReviewDialog";
import { buildPremiumPublishReview } from "./guidance/publishReview";
import { getHistoryScope } from "./historyScope";
import { PremiumMediaStudioDialog } from "./images/PremiumMediaStudioDialog";
import { NarrowScreenGate } from "./NarrowScreenGate";
import { PremiumBuilderBlockTray } from "./panels/PremiumBuilderBlockTray";
import { RightColumn } from "./RightColumn";
import { nameMissing } from "./readiness";
import { useBuilderHandlers } from "./useBuilderHandlers";
import { useUndoKeys } from "./useUndoKeys";

/** The designer of an online store. Its changes reach buyers only after the settings are saved and published. */
export default function PremiumStoreBuilder(props: PremiumStoreBuilderProps) {
  const { catalog, store, previewUrl } = props;
  const { session, handlers } = useBuilderHandlers(props);
  // Without a selector, every change of the session renders this component again, even a mere
  // selection. That is why the costlier values below are memoised on the objects that they are
  // made from.
  const state = useStore(session);
  const builder = getSessionBuilder(state);
  const { draft, experienceMode, isTrayCollapsed, panel, preview } = state;
  const isPro = experienceMode === "pro";
  // The canvas, the assistant, the right column and the publish review share this one object. It
  // stays the same object while its four parts do, so a change such as opening another tool
  // doesn't look like a change of the design.
  const designed = useMemo(() => ({ builder, draft, store, catalog }), [builder, draft, store, catalog]);
  // Checked again only when the builder document changes. The toolbar's count and its list of what
  // is missing both come from this one result, so they can't disagree.
  const readiness = useMemo(() => validatePremiumBuilderForPublish(builder), [builder]);
  // Counts what is still open: of five items with three complete, 2 remain.
  const pendingCount = readiness.items.filter(({ complete }) => !complete).length;
  // Looked up by id on each render instead of being kept as a copy, so the dialog gets the section
  // as it is now. The dialog is open exactly while this finds a section.
  const framed = findPremiumSection(builder, state.framedSectionId);
  const isRoomy = useIsRoomyScreen();
  const lostDesign = useLostDesign(session, getHistoryScope(props));
  // One answer serves both the warning on leaving the page and the attribute that holds back an
  // update.
  const isChanged = isDraftChanged(state);
  useUnloadWarning(isChanged);
  // The keys are off while a picture is being framed; otherwise undo would change the design
  // behind the open dialog.
  useUndoKeys({ onUndo: handlers.onUndo, onRedo: handlers.onRedo, isHeard: !framed });
  // `void` keeps the result of the write from being returned, as React would take a returned value
  // for the effect's cleanup. The effect also runs after the first render and then writes the
  // starting value.
  useEffect(() => void writePremiumBuilderTrayCollapsed(isTrayCollapsed), [isTrayCollapsed]);

  // Both dialogs stand outside the choice between the roomy and the narrow layout, so a window
  // that is made narrower during a review or while framing doesn't close them.
  return (
    <div
      data-premium-store-builder="true"
      // Keeps a new version of the application from starting in the middle of somebody's work.
      data-quorvi-update-block={isChanged ? "true" : undefined}
      data-premium-builder-fullscreen-shell="true"
      data-premium-builder-experience-mode={experienceMode}
      className="flex h-dvh w-full flex-col overflow-hidden bg-app text-ink"
    >
      {isRoomy ? (
        <>
          <BuilderToolbar
            title={getPremiumBuilderPage(builder).title || draft.brand.name || "Mi sitio web"}
            status={describeStatus(state)}
            canUndo={state.undoable.length > 0}
            canRedo={state.redoable.length > 0}
            isPreviewing={preview !== undefined}
            isTryingTemplate={Boolean(preview?.templateId)}
            deviceMode={builder.deviceMode}
            session={session}
            catalog={catalog}
            experienceMode={experienceMode}
            pendingCount={pendingCount}
            missing={nameMissing(readiness.items)}
            previewUrl={previewUrl}
            handlers={handlers}
          />
          <LostDesignOffer {...lostDesign} onRestore={handlers.onRestore} />
          <div className="relative flex min-h-0 flex-1">
            {isPro && <BuilderRail panel={panel} onChoose={handlers.onChooseTool} />}
            <EditSteps value={handlers}>
              <div className="flex min-w-0 flex-1 flex-col">
                <div className="relative flex min-h-0 flex-1">
                  <DesignedPage
                    designed={designed}
                    preview={preview}
                    handlers={handlers}
                    selectedId={state.selectedId}
                  />
                  <AssistantCorner
                    designed={designed}
                    panel={panel}
                    selectedId={state.selectedId}
                    isOpen={state.isAssistantOpen}
                    onToggle={handlers.onToggleAssistant}
                    onOpenPlace={handlers.onOpenPlace}
                  />
                </div>
                {isPro && (
                  <PremiumBuilderBlockTray
                    {...handlers}
                    builder={builder}
                    selectedSection={findPremiumSection(builder, state.selectedId)}
                    collapsed={isTrayCollapsed}
                    onToggleCollapsed={handlers.onToggleTray}
                    onAdd={handlers.onInsertSection}
                  />
                )}
              </div>
              <RightColumn designed={designed} handlers={handlers} session={state} />
            </EditSteps>
          </div>
        </>
      ) : (
        <NarrowScreenGate pendingCount={pendingCount} previewUrl={previewUrl} onClose={handlers.onClose} />
      )}
      {state.isReviewOpen && (
        <PremiumPublishReviewDialog
          review={buildPremiumPublishReview(designed)}
          onCancel={handlers.onCancelPublish}
          onConfirm={handlers.onConfirmPublish}
          onOpenPlace={handlers.onOpenPlace}
        />
      )}
      <PremiumMediaStudioDialog
        open={framed !== undefined}
        section={framed}
        storefrontStyle={builder.theme.storefrontStyle}
        onCancel={handlers.onCancelFraming}
        onApply={handlers.onApplyFraming}
      />
    </div>
  );
}
