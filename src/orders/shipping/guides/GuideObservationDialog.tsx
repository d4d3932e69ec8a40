/*
 * Asks for an optional observation before a guide is requested. The dialog is open exactly while
 * the desk's state holds a pendingRequest: submitting hands the text to confirmGuideRequest, and
 * closing sets the request back to null. The form also shows the recipient and, for an order in
 * closed books, a reminder to note the guide's cost by hand.
 */
import { useState } from "react";
import { useStore } from "zustand";
import { isInClosedBooks } from "../../../core/rules/closedBooks";
import { QuorviTextArea } from "../../../ui/controls/QuorviFields";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { PendingGuideRequest, ShippingDesk } from "../shippingDesk";
import { GuideRecipient } from "./GuideRecipient";
import { confirmGuideRequest } from "./guideRequests";

/** The last question before a guide is paid for. */
export function GuideObservationDialog({ desk }: { desk: ShippingDesk }) {
  // Once the request is null the form unmounts and its typed text goes with it, so the next
  // question starts empty.
  const request = useStore(desk.state, ({ pendingRequest }) => pendingRequest);
  return request && <ObservationForm desk={desk} request={request} />;
}

const LONGEST_OBSERVATION = 180;

function ObservationForm({ desk, request }: { desk: ShippingDesk; request: PendingGuideRequest }) {
  const [observation, setObservation] = useState("");
  // While either sign of work is set the form shows as saving and onClose does nothing, so the
  // request cannot be dropped halfway through.
  const isBusy = useStore(desk.state, ({ isPanelBusy, guideRequestLabel }) => isPanelBusy || guideRequestLabel !== "");
  // What 99Envios deducts, the cloud notes by itself.
  const isToBeNoted = useStore(
    desk.shell,
    ({ settings }) => settings.paysForGuides && isInClosedBooks(request.order, settings.financesClosedAt),
  );
  return (
    <FormDialog
      title="¿Desea poner alguna observación?"
      maxWidth="sm:max-w-md"
      submitLabel="Generar guía"
      isSaving={isBusy}
      hideCloseButton={isBusy}
      onSubmit={() => confirmGuideRequest(desk, observation)}
      onClose={() => !isBusy && desk.state.setState({ pendingRequest: null })}
      backLayerId="orders:shipping:observation"
      backLayerLabel="Observacion de envio"
      backLayerPriority={950}
    >
      <GuideRecipient desk={desk} guide={request} />
      {isToBeNoted && (
        <p className="rounded-control bg-warn-ground px-3 py-2 text-warn">
          El año de este pedido ya está cerrado: anota en Finanzas lo que cueste la guía.
        </p>
      )}
      <p className="text-muted">
        La observación se enviará a 99Envios dentro del preenvío. Si no escribes nada, Quorvi enviará <b>NA</b>.
      </p>
      <QuorviTextArea
        id="guide-observation"
        label="Observación"
        rows={4}
        maxLength={LONGEST_OBSERVATION}
        placeholder="Ej: Paquete frágil, entregar en portería..."
        value={observation}
        onChange={({ target }) => setObservation(target.value)}
      />
    </FormDialog>
  );
}
