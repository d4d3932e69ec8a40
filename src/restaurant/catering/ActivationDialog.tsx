import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";
import type { CateringEvent } from "./cateringEvent";
import type { CateringEvents } from "./useCateringEvents";

interface ActivationDialogProps {
  catering: CateringEvents;
  event: CateringEvent;
  onClose: () => void;
}

/** Asks before the kitchen gets an event: from then on its ingredients are taken. */
export function ActivationDialog({ catering, event, onClose }: ActivationDialogProps) {
  const activate = async () => {
    if (await catering.activate(event)) onClose();
  };
  return (
    <SavingFormDialog
      title="Enviar evento a caja y cocina"
      submitLabel="Crear y enviar pedido"
      cancelLabel="Volver al evento"
      backLayerId="restaurant:catering:activate"
      backLayerLabel="Enviar evento a operación"
      backLayerPriority={950}
      save={activate}
      onClose={onClose}
    >
      <p>
        Quorvi revalidará precios y disponibilidad, descontará los insumos correspondientes y enviará{" "}
        <strong>{event.eventName}</strong> a caja y cocina. Esta acción no debe usarse solo para reservar existencias.
      </p>
    </SavingFormDialog>
  );
}
