/*
 * Holds two dialogs of the shipping desk: advice before the carrier's portal opens, and the notice
 * that shipping needs a connection. Each reads its own field of `desk.state` and closes by
 * resetting that field. The advice has a second way out, where `continueShippingInfo` takes over
 * with the desk.
 */
import { useStore } from "zustand";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { ShippingDesk } from "./shippingDesk";
import { continueShippingInfo } from "./shippingViews";

/**
 * Shown in this order. The texts also serve as React keys, so no two may be the same.
 */
const PICKUP_RULES = [
  "Las recolecciones solicitadas antes de las 11:00 a. m. pueden programarse para el mismo dia.",
  "Despues de las 11:00 a. m. es probable que la recoleccion quede para el dia siguiente.",
  "Las recolecciones automaticas solo aplican para TCC y Coordinadora.",
  "La hora de recogida es estimada y puede variar segun la ruta del transportador.",
  "Para Envia, normalmente debes tener minimo dos pedidos para que reciban los paquetes en recoleccion.",
  "Para las demas transportadoras, la recoleccion puede solicitarse desde un paquete.",
  "Imprime el manifiesto de los pedidos que seran recogidos y solicita firma como constancia de entrega.",
];

/** Tells what the carrier's portal doesn't say, before it opens. */
export function ShippingInformation({ desk }: { desk: ShippingDesk }) {
  // Holds which advice is wanted, with an empty string for none. "pickup" selects the list of
  // rules, and whatever else is not empty gets the text about manifests.
  const kind = useStore(desk.state, ({ information }) => information);
  if (!kind) return null;
  // Cancelling only clears the choice and leads nowhere; the portal is the business of the other
  // button.
  const close = () => desk.state.setState({ information: "" });
  // The kind is part of the back layer's id, so pickup registers as "orders:shipping-info:pickup"
  // and doesn't share an id with the manifests. The modal can be fixed as open, because this
  // component renders nothing when there is no kind.
  return (
    <QuorviModal
      isOpen
      onClose={close}
      title={kind === "pickup" ? "Solicitar recogida en 99Envios" : "Generar manifiestos"}
      backLayerId={`orders:shipping-info:${kind}`}
      backLayerLabel="Informacion de envios"
      backLayerPriority={930}
    >
      {kind === "pickup" ? (
        <>
          <p className="font-semibold">Ten en cuenta:</p>
          <ul className="mt-2 grid list-disc gap-2 pl-5">
            {PICKUP_RULES.map((rule) => (
              <li key={rule}>{rule}</li>
            ))}
          </ul>
        </>
      ) : (
        <p>
          En 99Envios busca el boton "Manifiesto general" para generar el manifiesto de los pedidos que seran entregados
          a la transportadora. Recuerda imprimirlo y solicitar firma de recibido como constancia.
        </p>
      )}
      <ModalActions className="mt-6">
        <QuorviSecondaryButton onClick={close}>Cancelar</QuorviSecondaryButton>
        <QuorviPrimaryButton onClick={() => continueShippingInfo(desk)}>Continuar a 99Envios</QuorviPrimaryButton>
      </ModalActions>
    </QuorviModal>
  );
}

/**
 * Unlike the advice above, this one stays mounted and hands `isOpen` to the modal. Its button and
 * the modal's own closing both do nothing but reset the flag: no action is tried again afterwards.
 * Its back layer has a lower priority than the advice, 920 against 930.
 */
export function OfflineNotice({ desk }: { desk: ShippingDesk }) {
  const isOpen = useStore(desk.state, ({ isOfflineNoticeOpen }) => isOfflineNoticeOpen);
  const close = () => desk.state.setState({ isOfflineNoticeOpen: false });
  return (
    <QuorviModal
      isOpen={isOpen}
      onClose={close}
      title="Envios sin conexion"
      backLayerId="orders:shipping-offline"
      backLayerLabel="Envios sin conexion"
      backLayerPriority={920}
    >
      <div className="grid gap-4">
        <p>La funcion de envios no esta disponible sin conexion a internet.</p>
        <QuorviPrimaryButton onClick={close}>Entendido</QuorviPrimaryButton>
      </div>
    </QuorviModal>
  );
}
