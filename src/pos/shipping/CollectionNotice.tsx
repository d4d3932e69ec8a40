import { useEffect, useState } from "react";
import { waitTwoFrames } from "../../core/runtime/busyIndicator";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import { usePosShell } from "../state/PosSaleProvider";
import { dismissCollectionNotice, isCollectionNoticeDismissed } from "./rememberedChoices";

/**
 * Explains that the carrier takes its price out of the collected money, which somebody who quotes a parcel for the
 * first time doesn't know.
 */
export function CollectionNotice() {
  const storeId = usePosShell(({ settings }) => settings.activeStoreId);
  const [isOpen, setIsOpen] = useState(false);
  const [isLastTime, setIsLastTime] = useState(false);
  // It opens after the window beneath, so that the focus returns there, and "back" closes only the notice.
  useEffect(() => {
    let isLeft = false;
    void waitTwoFrames().then(() => {
      if (!isLeft) setIsOpen(!isCollectionNoticeDismissed(storeId));
    });
    return () => {
      isLeft = true;
    };
  }, [storeId]);
  const close = () => setIsOpen(false);
  const accept = () => {
    if (isLastTime) dismissCollectionNotice(storeId);
    close();
  };
  return (
    <QuorviModal
      isOpen={isOpen}
      onClose={close}
      title="Aviso contra entrega"
      backLayerId="pos:shipping-cod-notice"
      backLayerPriority={965}
      maxWidth="sm:max-w-md"
    >
      <div className="grid gap-4">
        <p>
          Recuerda que si el pago es contra entrega debes darle al botón "Sumar valor de envío" para recalcular y que tu
          producto no asuma alguna diferencia, debido a que los valores cambian cuando el valor a cobrar también incluye
          el valor del envío, si no lo sumas, puedes recibir un poco menos de lo esperado.
        </p>
        <QuorviCheckbox
          label="NO VOLVER A MOSTRAR"
          checked={isLastTime}
          onChange={({ target }) => setIsLastTime(target.checked)}
        />
        <QuorviPrimaryButton onClick={accept}>Aceptar</QuorviPrimaryButton>
      </div>
    </QuorviModal>
  );
}
