/*
 * Lays out the stock count as a fullscreen modal, with the search and the progress on top, one
 * view in the middle and the totals below. `useCount` supplies the store, the actions and the
 * rows. The screen subscribes to the store, summarizes the rows and hands everything to its
 * children as one `view` object. Children change the count through `actions`, and the new state
 * comes back with the next render. Going back first undoes inner steps, one at a time, and closes
 * the screen only when none is left.
 */
import { ArrowLeft, ClipboardCheck, X } from "lucide-react";
import { type ReactNode, useEffect, useMemo } from "react";
import { useStore } from "zustand";
import { useBackLayer } from "../../ui/backLayer/useBackLayer";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import type { ListCompleteness } from "../../ui/EmptyList";
import { ProgressBar } from "../../ui/feedback/ProgressBar";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { PageHead } from "../../ui/PageHead";
import { useKeyboardWedgeScanner } from "../../ui/scanner/useKeyboardWedgeScanner";
import { CountSearchBar } from "./CountSearchBar";
import { summarizeVerification } from "./countRows";
import type { CountShell } from "./countShell";
import type { CountView } from "./countState";
import { hasInnerStep, isSearching } from "./countState";
import { getCountTexts } from "./countTexts";
import { useCount } from "./useCount";
import type { CountViewProps } from "./views/countView";
import { HistoryView } from "./views/HistoryView";
import { ListView } from "./views/ListView";
import { RandomView } from "./views/RandomView";
import { StatusView } from "./views/StatusView";
import { SummaryView } from "./views/SummaryView";

/**
 * `texts` and `rows` are left out because the screen gets them itself, from `restaurantMode` and
 * from `useCount`. Whoever opens the screen passes the rest of the shell.
 */
export interface InventoryVerificationScreenProps extends Omit<CountShell, "texts" | "rows"> {
  restaurantMode: boolean;
  scannerModeSetting: string;
  productsOnDevice: ListCompleteness;
  onClose: () => void;
}

/** The screen for counting the stock, while the shop goes on selling. */
export default function InventoryVerificationScreen(props: InventoryVerificationScreenProps) {
  const { restaurantMode, canEditInventory, isMatrixAdmin, productsOnDevice } = props;
  const texts = getCountTexts(restaurantMode);
  const { store, actions, rows } = useCount(props, texts);
  // Without a selector, each change of the store renders the screen again. `stepOut` relies on
  // this: `state` is the snapshot of the latest render, so a different object in the store means
  // that something has changed since.
  const state = useStore(store);
  // Typing a search or switching views doesn't repeat the summary as long as `rows` is the same
  // array.
  const summary = useMemo(() => summarizeVerification(rows), [rows]);
  // This layer's priority is above the modal's 900, so inner steps come before leaving the screen.
  // With a history entry open, for example, one press closes the entry and the next returns to the
  // list.
  useBackLayer({
    id: "inventory:verification:internal",
    label: texts.internalBackLayerLabel,
    priority: 950,
    isOpen: hasInnerStep(state),
    close: actions.stepBack,
  });
  // The screen stays open while the stock is being corrected. Otherwise the closed count would still be open on the
  // next visit.
  const onClose = () => state.isClosing || props.onClose();
  // If the screen opens with an inner view, one press on "back" calls both layers. The state has changed if the inner
  // one has already handled it.
  const stepOut = () => store.getState() === state && (actions.stepBack() || onClose());
  // The histories are requested as soon as the screen opens, without waiting for the history view.
  useEffect(() => actions.loadHistories(), [actions]);
  // A handheld scanner types like a keyboard. Its codes take the same path as those from the
  // camera, so both save pending input and open the item in the same way.
  useKeyboardWedgeScanner(actions.findCode);

  const view: CountViewProps = {
    state,
    actions,
    texts,
    rows,
    summary,
    productsOnDevice,
    canEditInventory,
    isMatrixAdmin,
  };
  // The list is rendered on its own further down, without the scrolling `Pane`. The modal's body
  // hides what overflows, so `Content` needs the pane for the other views.
  const Content = VIEWS[state.view];
  return (
    <QuorviModal
      isOpen
      fullscreen
      hideHeader
      onClose={stepOut}
      backLayerId="inventory:verification"
      backLayerLabel={texts.backLayerLabel}
      backLayerPriority={900}
      bodyClassName="flex flex-col overflow-hidden! bg-surface-2 p-0!"
    >
      <div className="flex flex-col gap-3 border-line border-b bg-surface p-3 sm:p-4">
        <div className={ABOVE_KEYBOARD}>
          <PageHead
            icon={ClipboardCheck}
            title={texts.screenTitle}
            text={texts.screenSubtitle}
            actions={
              <button
                type="button"
                aria-label={texts.closeAriaLabel}
                onClick={onClose}
                className="grid size-11 place-items-center rounded-full text-muted hover:bg-surface-2"
              >
                <X size={20} aria-hidden />
              </button>
            }
          />
        </div>
        <CountSearchBar {...props} {...view} />
        {state.view !== "list" && (
          <QuorviSecondaryButton icon={ArrowLeft} onClick={() => actions.openView("list")} className="sm:self-start">
            {texts.backToList}
          </QuorviSecondaryButton>
        )}
        {!isSearching(state) && <Progress {...view} />}
      </div>
      {state.view === "list" ? (
        <ListView {...view} />
      ) : (
        <Pane>
          <Content {...view} />
        </Pane>
      )}
      <Footer {...view} />
      {state.isRestartAsked && <RestartDialog {...view} />}
    </QuorviModal>
  );
}

/** Hides an element while a phone's keyboard is open, which leaves the room to the counted items. */
const ABOVE_KEYBOARD = "[.quorvi-modal-keyboard-active_&]:hidden";

/**
 * The `Record` type demands a component for each `CountView`. A new view doesn't compile until it
 * is added here, and that is also why `list` has an entry.
 */
const VIEWS: Record<CountView, (view: CountViewProps) => ReactNode> = {
  list: ListView,
  status: StatusView,
  history: HistoryView,
  random: RandomView,
  summary: SummaryView,
};

/**
 * `min-h-0` lets the pane shrink below the height of its content. Without it, a long view would
 * push the footer out instead of scrolling.
 */
function Pane({ children }: { children: ReactNode }) {
  return (
    <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
      <div className="mx-auto flex max-w-3xl flex-col gap-3 p-3 sm:p-4">{children}</div>
    </div>
  );
}

function Progress({ summary, texts }: CountViewProps) {
  const { countedProducts, totalProducts } = summary;
  // A count without products gives 0 instead of dividing by zero. The value is rounded, so 1 of 3
  // shows 33, and 299 of 300 already shows 100. The exact numbers are in the footer.
  const percent = totalProducts ? Math.min(100, Math.round((countedProducts / totalProducts) * 100)) : 0;
  const label = texts.progress(percent);
  return (
    <div className="flex items-center gap-3">
      <ProgressBar label={label} percent={percent} className="h-2 flex-1 rounded-full bg-line text-good" />
      <p className="text-small tabular-nums">{label}</p>
    </div>
  );
}

/**
 * The button only switches to the summary view; nothing is closed or corrected from here. The
 * footer disappears while a phone's keyboard is open.
 */
function Footer({ state, actions, texts, summary }: CountViewProps) {
  const { countedProducts, totalProducts, discrepancyCount } = summary;
  return (
    <footer className={`flex items-center gap-3 border-line border-t bg-surface p-3 sm:px-4 ${ABOVE_KEYBOARD}`}>
      <div className="min-w-0 flex-1">
        <p className="text-small tabular-nums">
          {texts.footerSummary(countedProducts, totalProducts, discrepancyCount)}
        </p>
        <p className="truncate text-caption text-muted">{texts.footerDraft(state.session.sessionId)}</p>
      </div>
      <QuorviSecondaryButton onClick={() => actions.openView("summary")}>Resumen</QuorviSecondaryButton>
    </footer>
  );
}

function RestartDialog({ actions, texts }: CountViewProps) {
  // The dialog exists only while `isRestartAsked` is true, so canceling and closing the modal both
  // just reset that flag and leave the count as it was.
  const close = () => actions.askToRestart(false);
  return (
    <QuorviModal isOpen onClose={close} title={texts.restartTitle} zIndex="z-600" maxWidth="sm:max-w-md">
      <p className="text-muted">{texts.restartMessage}</p>
      <ModalActions className="mt-6">
        <QuorviSecondaryButton onClick={close}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={actions.restart} className="bg-bad">
          {texts.restartAction}
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}
