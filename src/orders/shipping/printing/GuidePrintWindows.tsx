/*
 * Mounts what the user sees while guides are printed: the panel that starts a batch, the batch
 * dialogs and the prompt for a single guide. Each part appears by its own field of the desk's
 * state, so they open and close independently and can be mounted together. The panel hands over to
 * startPendingGuidesPrint, the prompt to downloadGuidePdf. Whether a job is running comes from a
 * progress store outside the desk.
 */
import { Printer } from "lucide-react";
import { useSyncExternalStore } from "react";
import { useStore } from "zustand";
import { hasGuideJobProgress, subscribeGuideJobProgress } from "../../../core/runtime/guideJobProgress";
import { getEnvios99GuideNumber } from "../../../sales/parcel/envios99Guide";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { ShippingDesk } from "../shippingDesk";
import { downloadGuidePdf } from "./downloadGuidePdf";
import { GuideBatchDialogs } from "./GuideBatchDialogs";
import { usePendingGuides } from "./pendingGuides";
import { useGuideBatchRecovery } from "./recoverGuideBatchJob";
import { startPendingGuidesPrint } from "./startPendingGuidesPrint";

/** What asks and tells while guides are printed, one or many. */
export function GuidePrintWindows({ desk }: { desk: ShippingDesk }) {
  // Called here and not in the panel, so that recovery doesn't depend on a window being open.
  useGuideBatchRecovery(desk);
  const isPanelOpen = useStore(desk.state, ({ view }) => view === "print");
  return (
    <>
      {isPanelOpen && <GuidePrintPanel desk={desk} />}
      <GuideBatchDialogs desk={desk} />
      <GuidePrintPrompt desk={desk} />
    </>
  );
}

function GuidePrintPanel({ desk }: { desk: ShippingDesk }) {
  // The progress isn't part of the desk's state, so it needs its own subscription. Any job
  // reported there puts the button into its loading state, even if it wasn't started from this
  // panel.
  const isRunning = useSyncExternalStore(subscribeGuideJobProgress, hasGuideJobProgress);
  // Either kind is enough to enable the button: with 0 ready and 3 awaiting there is still work,
  // and only 0 and 0 disable it.
  const { ready, awaiting } = usePendingGuides(desk);
  return (
    <QuorviModal
      isOpen
      onClose={() => desk.state.setState({ view: "" })}
      title="Guias 99Envios"
      maxWidth="sm:max-w-md"
      backLayerId="orders:shipping-panel:print"
      backLayerLabel="Panel de envios"
      backLayerPriority={930}
    >
      <div className="grid gap-4">
        <p className="text-muted">
          Quorvi alista solo guías no impresas. Al generar el PDF de pendientes, las marca como impresas para no
          repetirlas en el siguiente lote.
        </p>
        <QuorviPrimaryButton
          icon={Printer}
          loading={isRunning}
          disabled={ready.length + awaiting.length === 0}
          onClick={() => startPendingGuidesPrint(desk)}
        >
          {isRunning ? "Preparando guías..." : "Imprimir guías pendientes"}
        </QuorviPrimaryButton>
      </div>
    </QuorviModal>
  );
}

function GuidePrintPrompt({ desk }: { desk: ShippingDesk }) {
  const order = useStore(desk.state, ({ guideToPrint }) => guideToPrint);
  // The order itself is the open flag: setting guideToPrint opens the prompt, and null removes it.
  if (!order) return null;
  const close = () => desk.state.setState({ guideToPrint: null });
  return (
    <QuorviModal
      isOpen
      onClose={close}
      title="¿Deseas imprimir la guía?"
      maxWidth="sm:max-w-md"
      backLayerId="orders:shipping:print-guide"
      backLayerLabel="Imprimir guia"
      backLayerPriority={975}
    >
      <p>
        La guía <b className="tabular-nums">{getEnvios99GuideNumber(order)}</b> ya está disponible. ¿Deseas descargar su
        PDF ahora?
      </p>
      <ModalActions className="mt-6">
        <QuorviSecondaryButton onClick={close}>No ahora</QuorviSecondaryButton>
        <QuorviPrimaryButton
          onClick={() => {
            // Closing first takes the prompt away while the PDF is still being fetched. The
            // handler keeps its own reference to the order, so clearing guideToPrint doesn't
            // affect the download. The promise isn't awaited, because downloadGuidePdf tells of
            // load and save failures by itself.
            close();
            void downloadGuidePdf(desk, order);
          }}
        >
          Sí, descargar
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}
