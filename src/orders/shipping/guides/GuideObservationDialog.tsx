import { useState } from "react";
import { useStore } from "zustand";
import { QuorviTextArea } from "../../../ui/controls/QuorviFields";
import { FormDialog } from "../../../ui/modal/FormDialog";
import type { ShippingDesk } from "../shippingDesk";
import { confirmGuideRequest } from "./guideRequests";

/** The last question before a guide is paid for. */
export function GuideObservationDialog({ desk }: { desk: ShippingDesk }) {
  const isOpen = useStore(desk.state, ({ pendingRequest }) => pendingRequest !== null);
  return isOpen && <ObservationForm desk={desk} />;
}

const LONGEST_OBSERVATION = 180;

function ObservationForm({ desk }: { desk: ShippingDesk }) {
  const [observation, setObservation] = useState("");
  const isBusy = useStore(desk.state, ({ isPanelBusy, guideRequestLabel }) => isPanelBusy || guideRequestLabel !== "");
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
