import { SavingFormDialog } from "../../ui/modal/SavingFormDialog";

interface ActivationDialogProps {
  eventName: string;
  /** Resolves to true if there is an order. */
  activate: () => Promise<boolean>;
  onClose: () => void;
}

/** Asks before the kitchen gets an event: from then on its ingredients are taken. */
export function ActivationDialog({ eventName, activate, onClose }: ActivationDialogProps) {
  const send = async () => {
    if (await activate()) onClose();
  };
  return (
    <SavingFormDialog
      title="Enviar evento a caja y cocina"
      submitLabel="Crear y enviar pedido"
      cancelLabel="Volver al evento"
      backLayerId="restaurant:catering:activate"
      backLayerLabel="Enviar evento a operación"
      backLayerPriority={950}
      save={send}
      onClose={onClose}
    >
      <p>
        Quorvi revalidará precios y disponibilidad, descontará los insumos correspondientes y enviará{" "}
        <strong>{eventName}</strong> a caja y cocina. Esta acción no debe usarse solo para reservar existencias.
      </p>
    </SavingFormDialog>
  );
}
