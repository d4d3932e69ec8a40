/*
 * Edits the description, cost and price of one custom add-on. It keeps no draft: each keystroke
 * goes to the caller through onChange, and the new values come back as typed. Submitting therefore
 * only closes the dialog, since there is nothing left to save.
 */
import { CheckedForm } from "../../../ui/controls/CheckedForm";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviFloatingField } from "../../../ui/controls/QuorviFloatingField";
import { QuorviFloatingNumberField } from "../../../ui/controls/QuorviNumberField";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import { usePosShell } from "../../state/PosSaleProvider";
import type { ProductOptions } from "./configuratorRules";

/**
 * Taken from the type of customOptions, so the dialog follows any change to its entries.
 */
type TypedOption = ProductOptions["customOptions"][string];

interface CustomAddonDialogProps {
  typed: TypedOption;
  /**
   * Gets the whole entry, not just the changed field, so a caller can replace the old one with it.
   */
  onChange: (typed: TypedOption) => void;
  onClose: () => void;
}

/** Describes an extra that is made for one customer. Everything typed stays, however the dialog is left. */
export function CustomAddonDialog({ typed, onChange, onClose }: CustomAddonDialogProps) {
  const restaurantMode = usePosShell(({ settings }) => settings.restaurantMode);
  const priceLabel = restaurantMode ? "Precio adicional" : "Venta";
  // Each field spreads typed before its own value, which keeps the other two. The cost field is
  // hidden in restaurant mode, but a cost already stored stays in the entry. The layer priority of
  // 940 is above the 930 of the configurator that this dialog opens over.
  return (
    <QuorviModal
      isOpen
      onClose={onClose}
      title={restaurantMode ? "Indicación especial" : "Personalizado"}
      maxWidth="sm:max-w-sm"
      backLayerId="pos:product-configurator:custom-addon"
      backLayerLabel={restaurantMode ? "Indicación especial" : "Opcional personalizado"}
      backLayerPriority={940}
    >
      <CheckedForm className="flex flex-col gap-3" onSubmit={onClose}>
        <QuorviFloatingField
          label="Descripción"
          placeholder="Detalle"
          value={typed.description ?? ""}
          onChange={({ target }) => onChange({ ...typed, description: target.value })}
        />
        {!restaurantMode && (
          <QuorviFloatingNumberField
            isMoney
            label="Costo"
            value={typed.cost}
            onChange={({ target }) => onChange({ ...typed, cost: target.value })}
          />
        )}
        <QuorviFloatingNumberField
          isMoney
          label={priceLabel}
          value={typed.price}
          onChange={({ target }) => onChange({ ...typed, price: target.value })}
        />
        <QuorviPrimaryButton type="submit">
          {restaurantMode ? "Guardar indicación" : "Guardar personalizado"}
        </QuorviPrimaryButton>
      </CheckedForm>
    </QuorviModal>
  );
}
