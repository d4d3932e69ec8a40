import { TriangleAlert } from "lucide-react";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosShell } from "../state/PosSaleProvider";
import { goOnWithoutSurcharge } from "./cardSurchargeQuestion";

/** The sale goes on by card all the same. */
export function CardSurchargeDialog({ onClose }: { onClose: () => void }) {
  const openConfig = usePosShell(({ actions }) => actions.onOpenCardSurchargeConfig);
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const goOn = () => {
    goOnWithoutSurcharge(storeId);
    onClose();
  };
  const configure = () => {
    onClose();
    openConfig?.();
  };
  return (
    <QuorviModal isOpen onClose={onClose} title="Configurar tarjeta" maxWidth="sm:max-w-md">
      <div className="flex gap-3">
        <TriangleAlert size={24} strokeWidth={1.8} aria-hidden className="shrink-0 text-warn" />
        <div className="flex flex-col gap-2">
          <p>
            Seleccionaste pago con tarjeta, pero el recargo tarjeta no esta habilitado o no tiene porcentaje
            configurado.
          </p>
          <p className="text-muted">
            Configúralo en Administración para usar tarjeta correctamente. No se aplicará ningún recargo automático
            hasta que lo actives.
          </p>
        </div>
      </div>
      <ModalActions className="mt-4">
        <QuorviSecondaryButton onClick={goOn}>Seguir aqui</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={configure}>Ir a configurar</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}
