/*
 * Shows two stacked dialogs that turn arrived goods into products: the first asks whether to do
 * it, the second how. The store decides whether the offer is open, while the step to the second
 * dialog is local state. Closing the first dialog ends the offer through closeOffer; closing the
 * second only leads back to the first.
 */
import { useState } from "react";
import { useStore } from "zustand";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../../ui/controls/QuorviButtons";
import { ModalActions } from "../../../ui/modal/ModalActions";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { ImportPanel } from "../editor/importPanel";
import { closeOffer, createImportProductsNow, queueImportProductsForSetup } from "./offerActions";
import { IMPORT_PAYMENT_ADVICE } from "./planTexts";

/** Asks whether goods that have arrived should become products, and how. */
export function InventoryOffer({ panel }: { panel: ImportPanel }) {
  // Selects a boolean and not the offer itself, so changes within an open offer don't render this
  // component again.
  const isOpen = useStore(panel.store, ({ offer }) => offer !== null);
  // OpenOffer is mounted only while there is an offer. Its isChoosing therefore starts as false
  // for the next offer, which opens with the question again.
  return isOpen && <OpenOffer panel={panel} />;
}

function OpenOffer({ panel }: { panel: ImportPanel }) {
  const [isChoosing, setIsChoosing] = useState(false);
  const close = () => closeOffer(panel);
  return (
    <>
      <QuorviModal
        isOpen
        title="Mercancía recibida"
        maxWidth="sm:max-w-md"
        backLayerId="imports:inventory-offer"
        backLayerLabel="Ingresar importación al inventario"
        backLayerPriority={900}
        onClose={close}
      >
        <div className="flex flex-col gap-4">
          <div className="flex flex-col gap-2">
            <p className="font-medium">¿Quieres ingresar los productos de la importación al catálogo?</p>
            <p className="text-muted">
              Quorvi usará la cantidad recibida, el costo final, el precio de venta, la descripción y las imágenes
              disponibles.
            </p>
            <p className="text-muted">{IMPORT_PAYMENT_ADVICE}</p>
          </div>
          <ModalActions>
            <QuorviSecondaryButton onClick={close}>Ahora no</QuorviSecondaryButton>
            <QuorviPrimaryButton onClick={() => setIsChoosing(true)}>Sí, continuar</QuorviPrimaryButton>
          </ModalActions>
          <p className="text-muted text-small">Podrás volver a hacerlo desde la importación.</p>
        </div>
      </QuorviModal>
      {isChoosing && <CreationChoice panel={panel} onClose={() => setIsChoosing(false)} />}
    </>
  );
}

function CreationChoice({ panel, onClose }: { panel: ImportPanel; onClose: () => void }) {
  // Only this one busy state disables the two ways, so a second click can't start another while
  // the first runs. "Volver" stays enabled.
  const isBusy = useStore(panel.store, ({ busy }) => busy === "inventory_choice");
  // Neither way closes a dialog here: both dialogs disappear once the store's offer is null. The
  // titles also serve as React keys, so they must differ.
  const ways = [
    {
      title: "Crear y configurar ahora los productos",
      detail: "Se abrirá cada producto en el formulario normal, uno detrás de otro.",
      choose: queueImportProductsForSetup,
    },
    {
      title: "Crear y configurar después",
      detail: "Los productos se crean con los datos actuales y quedan disponibles para editar luego.",
      choose: createImportProductsNow,
    },
  ];
  // The first dialog stays mounted beneath this one. That is why this one has its own z-index and
  // the higher back-layer priority, 910 against 900.
  return (
    <QuorviModal
      isOpen
      title="Crear productos"
      maxWidth="sm:max-w-md"
      zIndex="z-310"
      backLayerId="imports:inventory-creation-mode"
      backLayerLabel="Elegir creación de productos"
      backLayerPriority={910}
      onClose={onClose}
    >
      <div className="flex flex-col gap-3">
        {ways.map(({ title, detail, choose }) => (
          <button
            key={title}
            type="button"
            disabled={isBusy}
            onClick={() => choose(panel)}
            className="rounded-card border border-line p-4 text-left enabled:hover:border-ink disabled:opacity-50"
          >
            <span className="block font-medium">{title}</span>
            <span className="block text-muted text-small">{detail}</span>
          </button>
        ))}
        <QuorviSecondaryButton onClick={onClose}>Volver</QuorviSecondaryButton>
      </div>
    </QuorviModal>
  );
}
