/*
 * Shows the two dialogs around a batch of guides: the question before it starts and the result
 * once the file is saved. Both are driven by the desk's state, guideBatchQuestion and
 * guideBatchResult, and closing one changes that state rather than anything local. The wording and
 * behaviour of each question come from the QUESTIONS table, while the counts come from the pending
 * guides. Confirming starts the print in the background.
 */
import { useMemo } from "react";
import { useStore } from "zustand";
import type { StoreRow } from "../../../core/rules/storeRow";
import { firstText } from "../../../core/rules/text";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { GuideRecipient } from "../guides/GuideRecipient";
import { isRedirected } from "../guides/guideDestination";
import { prepareOrderGuide } from "../guides/guideRequests";
import type { GuideBatchResult, ShippingDesk } from "../shippingDesk";
import { openSavedGuidePdf } from "./downloadGuidePdf";
import { type PendingGuides, usePendingGuides } from "./pendingGuides";
import { describeSkippedGuide } from "./skippedGuides";
import { declineMissingGuides, printInBackground } from "./startPendingGuidesPrint";

export function GuideBatchDialogs({ desk }: { desk: ShippingDesk }) {
  const question = useStore(desk.state, ({ guideBatchQuestion }) => guideBatchQuestion);
  const result = useStore(desk.state, ({ guideBatchResult }) => guideBatchResult);
  return (
    <>
      {question && <BatchQuestion desk={desk} question={question} />}
      {result && <BatchResult desk={desk} result={result} />}
    </>
  );
}

interface Question {
  title: string;
  /**
   * Spread onto the modal as its back-layer props, so these keys must keep the names that
   * QuorviModal takes.
   */
  layer: { backLayerId: string; backLayerLabel: string; backLayerPriority: number };
  describe: (pending: PendingGuides) => string[];
  confirmLabel: string;
  /**
   * Has two effects: it shows the list of recipients in the dialog, and it is passed to
   * printInBackground on confirmation.
   */
  generateMissingGuides: boolean;
  /**
   * Runs for the cancel button and for closing the modal in other ways, so both count as a no.
   */
  decline: (desk: ShippingDesk) => void;
}

const QUESTIONS: Record<"missing" | "ready", Question> = {
  missing: {
    title: "Guías pendientes por generar",
    layer: {
      backLayerId: "orders:shipping:generate-pending-guides",
      backLayerLabel: "Generar guias pendientes",
      backLayerPriority: 960,
    },
    describe({ ready, awaiting }) {
      // With 1 order awaiting and 2 guides ready, n is 1 with no ending and m is 2 with "s", which
      // gives "1 pedido creado sin guía" and "2 guías ya generadas listas". withEnding is declared
      // below this table; that works because describe runs only when a dialog renders, after the
      // module has loaded.
      const [n, s] = withEnding(awaiting.length);
      const [m, t] = withEnding(ready.length);
      const guides = n === 1 ? "esa guía" : "esas guías";
      const missing = `Quorvi encontró ${n} pedido${s} creado${s} sin guía. ¿Deseas generar ${guides} antes de descargar y armar el archivo de impresión?`;
      const others = `Tambien hay ${m} guía${t} ya generada${t} lista${t} para imprimir. Si cancelas, Quorvi te preguntara si quieres imprimir solo esas.`;
      // Without ready guides the second paragraph would offer to print nothing, so it is left out.
      return m > 0 ? [missing, others] : [missing];
    },
    confirmLabel: "Sí, generar",
    generateMissingGuides: true,
    decline: declineMissingGuides,
  },
  ready: {
    title: "Imprimir guías listas",
    layer: {
      backLayerId: "orders:shipping:print-ready-guides",
      backLayerLabel: "Imprimir guias listas",
      backLayerPriority: 970,
    },
    describe({ ready }) {
      const [m, s] = withEnding(ready.length);
      return [
        `Hay ${m} guía${s} ya generada${s} y pendiente${s} por imprimir. Puedes armar el PDF solo con esas y dejar las demás sin generar.`,
      ];
    },
    confirmLabel: "Imprimir listas",
    generateMissingGuides: false,
    // Declining here only resets the question; nothing is printed or generated.
    decline: (desk) => desk.state.setState({ guideBatchQuestion: "" }),
  },
};

/** A number, and what its nouns end in. */
const withEnding = (count: number) => [count, count === 1 ? "" : "s"] as const;

function BatchQuestion({ desk, question }: { desk: ShippingDesk; question: keyof typeof QUESTIONS }) {
  // Taken at each render, not when the question was asked, so the counts in the text and the
  // listed recipients come from the same set.
  const pending = usePendingGuides(desk);
  const { title, layer, describe, confirmLabel, generateMissingGuides, decline } = QUESTIONS[question];
  const close = () => decline(desk);
  // The key makes React mount a new modal when the question changes from "missing" to "ready",
  // instead of handing another title and back layer to the one already open.
  return (
    <QuorviModal key={question} isOpen onClose={close} title={title} maxWidth="sm:max-w-md" {...layer}>
      <div className="grid gap-3">
        {describe(pending).map((text) => (
          <p key={text}>{text}</p>
        ))}
        {generateMissingGuides && <Recipients desk={desk} orders={pending.awaiting} />}
      </div>
      <ModalActions className="mt-6">
        <QuorviSecondaryButton onClick={close}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={() => printInBackground(desk, generateMissingGuides)}>
          {confirmLabel}
        </QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

/** Shows where the parcels will go. Those that go elsewhere than their sales say come first, each with both places. */
function Recipients({ desk, orders }: { desk: ShippingDesk; orders: readonly StoreRow[] }) {
  // Preparing a guide for every order is repeated only when the desk or the orders array changes
  // identity.
  const guides = useMemo(() => {
    const prepared = orders.map((order) => prepareOrderGuide(desk, order));
    // Two passes split the list and keep the order inside each part: of a, b and c with only b
    // redirected, the result is b, a, c. The strict comparison relies on isRedirected returning a
    // real boolean; another truthy value would match neither pass and the parcel would be missing
    // from the list.
    return [true, false].flatMap((isFirst) => prepared.filter((guide) => isRedirected(desk, guide) === isFirst));
  }, [desk, orders]);
  return (
    <div className="grid gap-2">
      {guides.map((guide) => {
        // An order without a number is titled by its id.
        const number = firstText(guide.order.orderNumber, guide.order.id);
        return <GuideRecipient key={guide.order.id} desk={desk} guide={guide} title={`Pedido ${number}`} isInList />;
      })}
    </div>
  );
}

function BatchResult({ desk, result }: { desk: ShippingDesk; result: GuideBatchResult }) {
  const close = () => desk.state.setState({ guideBatchResult: null });
  const open = async () => {
    // The dialog closes only if the file really opened. Otherwise openSavedGuidePdf has shown a
    // warning, and the dialog stays so that the person can try again.
    if (await openSavedGuidePdf(desk, result.savedFile, result.blob)) close();
  };
  return (
    <QuorviModal
      isOpen
      onClose={close}
      title="Archivo de guías listo"
      maxWidth="sm:max-w-md"
      backLayerId="orders:shipping:generated-guides-file"
      backLayerLabel="Archivo de guias generado"
      backLayerPriority={960}
    >
      <div className="grid gap-3">
        <p>Archivo generado y guardado correctamente en Descargas.</p>
        {describeResult(result).map((text) => (
          <p key={text}>{text}</p>
        ))}
        <p>¿Deseas abrirlo?</p>
      </div>
      <ModalActions className="mt-6">
        <QuorviSecondaryButton onClick={close}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={open}>Abrir</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

/**
 * Builds the paragraphs of the result. The line on included guides is there even for a count of 0,
 * while the lines on skipped and queued guides appear only above 0.
 */
function describeResult({ guideCount, skippedCount, skipped, queuedCount }: GuideBatchResult): string[] {
  const [g, s] = withEnding(guideCount);
  const [k, t] = withEnding(skippedCount);
  const [q, u] = withEnding(queuedCount);
  // Verbs take their "n" in the plural: 1 queued guide gives "sigue", "aparecerá" and "esté
  // lista", 3 give "siguen", "aparecerán" and "estén listas".
  const n = q === 1 ? "" : "n";
  // A zero count leaves false in the array, which the filter at the end removes so that no empty
  // paragraph is rendered.
  return [
    `${g} guía${s} incluida${s} y marcada${s} como impresa${s}.`,
    k > 0 && `${k} guía${t} no se pudo incluir y permanece pendiente para reintentar.`,
    ...skipped.map(describeSkippedGuide),
    q > 0 &&
      `${q} guía${u} sigue${n} generándose en segundo plano y aparecerá${n} en el próximo lote cuando esté${n} lista${u}.`,
  ].filter((text) => text !== false);
}
