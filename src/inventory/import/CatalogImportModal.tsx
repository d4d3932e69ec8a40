/*
 * Renders the import dialog and picks its content from the step held in the panel's store. The
 * outer component decides whether the dialog is mounted at all, and the inner one obtains the
 * panel and hands it to every child that works on the import. Because these children subscribe to
 * the same store, a step set by the analysis switches the dialog's content without any callback
 * between them.
 */
import { useStore } from "zustand";
import { QuorviLoadingSpinner } from "../../ui/controls/QuorviLoadingSpinner";
import { ProgressBar } from "../../ui/feedback/ProgressBar";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { useStepStart } from "../../ui/useStepStart";
import { type CatalogImport, type CatalogImportShell, isImportBusy } from "./catalogImport";
import { DuplicateDialog } from "./review/DuplicateDialog";
import { PhotoPreview } from "./review/PhotoPreview";
import { ReviewActions } from "./review/ReviewActions";
import { ReviewStep } from "./review/ReviewStep";
import { SourceStep } from "./source/SourceStep";
import { useCatalogImport } from "./useCatalogImport";

interface CatalogImportModalProps extends CatalogImportShell {
  isOpen: boolean;
}

/** Imports products from another shop's page, a PDF or a photo. Nothing is saved before somebody has completed it. */
export default function CatalogImportModal({ isOpen, ...shell }: CatalogImportModalProps) {
  // A change of store or owner changes the key, so React discards the old panel and mounts a new
  // one. This matters because a panel reads both ids when it is created and loads the saved
  // session with them. Closing unmounts it too.
  return isOpen && <OpenCatalogImport key={`${shell.storeId}:${shell.ownerUid}`} {...shell} />;
}

const TITLE = "Importar catalogo";
const INTRO_TITLE = "Quorvi separa productos, fotos, variables y opcionales.";
const INTRO =
  "Nada entra al inventario sin tu revision. Los productos se abriran en el formulario normal antes de guardarse.";

function OpenCatalogImport(shell: CatalogImportShell) {
  const panel = useCatalogImport(shell);
  const step = useStore(panel.store, (state) => state.step);
  const isBusy = useStore(panel.store, isImportBusy);
  const { root, content } = useStepStart(step);
  const title = panel.adapt(shell.title ?? TITLE);
  // While drafts are prepared the import counts as both busy and reviewed: the progress and the
  // actions are shown, but not the product list. During "analyzing" only the progress is visible.
  // The steps "idle", "error" and "incompatible" lead to the choice of a source.
  const isReviewed = step === "review" || step === "preparing";
  return (
    <QuorviModal
      isOpen
      mobileFull
      allowTouchScroll
      // A press outside would throw away what somebody has already reviewed.
      closeOnBackdrop={false}
      title={title}
      maxWidth="sm:max-w-5xl"
      panelStyle={{ height: "min(54rem, calc(var(--quorvi-visual-viewport-height, 100dvh) - 2rem))" }}
      backLayerId="inventory:catalog-import"
      backLayerLabel={title}
      backLayerPriority={1_120}
      onClose={isBusy ? undefined : shell.onClose}
    >
      <div ref={root} data-quorvi-update-block="true" className="flex min-h-full scroll-mt-4 flex-col gap-4">
        <header>
          <p className="font-medium">{panel.adapt(shell.introTitle ?? INTRO_TITLE)}</p>
          <p className="text-muted">{panel.adapt(shell.introDescription ?? INTRO)}</p>
        </header>
        <div ref={content} tabIndex={-1} className="flex flex-1 flex-col gap-4 outline-none">
          {isBusy && <BusyStep panel={panel} />}
          {step === "review" && <ReviewStep panel={panel} />}
          {!isBusy && !isReviewed && <SourceStep panel={panel} />}
          {isReviewed && <ReviewActions panel={panel} />}
        </div>
      </div>
      <DuplicateDialog panel={panel} />
      <PhotoPreview panel={panel} />
    </QuorviModal>
  );
}

function BusyStep({ panel }: { panel: CatalogImport }) {
  const { label, current, total } = useStore(panel.store, (state) => state.progress);
  const text = panel.adapt(label) || panel.texts.analyzingFallback;
  // A total of 0 means the amount of work is unknown, which avoids a division by zero and leaves
  // out the bar below. With 1 of 3 this gives 33, and 5 of 4 is held at 100.
  const percent = total > 0 ? Math.min(100, Math.round((100 * current) / total)) : 0;
  return (
    <div className="m-auto flex w-full max-w-md flex-col items-center gap-4 py-8 text-center">
      <QuorviLoadingSpinner />
      <p role="status" className="font-medium tabular-nums">
        {text}
      </p>
      {total > 0 && <ProgressBar label={text} percent={percent} className="h-2 w-full rounded-full bg-surface-2" />}
      <p className="text-muted text-small">{panel.texts.sourceWait}</p>
    </div>
  );
}
