/*
 * Asks how a store wants its wholesale prices calculated, and saves the answer. The person picks
 * one of two modes, and the percentage field appears only for the common discount. Submitting
 * builds one record out of both, waits until it is saved, and then reports the success and closes.
 * After a failure the dialog stays open with the choices intact.
 */
import { useState } from "react";
import {
  DEFAULT_DISCOUNT_PERCENT,
  limitDiscountPercent,
  WHOLESALE_PRICING_MODES,
  type WholesalePricingMode,
} from "../../../goods/model/wholesaleSettings";
import { QuorviNumberField } from "../../../ui/controls/QuorviNumberField";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { FormDialog } from "../../../ui/modal/FormDialog";

/** The fields of the store's record that say how its wholesale prices are calculated. */
export interface WholesalePricing {
  /**
   * The type admits only true, so saving from here marks the pricing as configured whichever mode
   * is chosen.
   */
  catalogWholesalePricingConfigured: true;
  catalogWholesalePricingMode: WholesalePricingMode;
  catalogWholesaleDiscountPercent: number;
}

interface WholesalePricingSetupDialogProps {
  /** The discount that the store has had until now. */
  discountPercent: number;
  /**
   * Has to reject when saving fails. Only then does the person see the error and keep the dialog.
   */
  savePricing: (pricing: WholesalePricing) => Promise<unknown>;
  showNotification: ShowNotification;
  onSaved: () => void;
  onClose: () => void;
}

/**
 * The constant assertion keeps the modes as exact values, so that a chosen one fits the type of
 * the state without a cast.
 */
const MODES = [
  {
    mode: WHOLESALE_PRICING_MODES.PER_PRODUCT,
    title: "Valor diferente por producto",
    detail: "Cada producto usa el valor mayorista que ingreses.",
  },
  {
    mode: WHOLESALE_PRICING_MODES.GLOBAL_DISCOUNT,
    title: "Porcentaje fijo para todos",
    detail: "Quorvi descuenta el mismo porcentaje a los productos habilitados.",
  },
] as const;

export function WholesalePricingSetupDialog(props: WholesalePricingSetupDialogProps) {
  const { savePricing, showNotification, onSaved, onClose } = props;
  const [mode, setMode] = useState<WholesalePricingMode>(WHOLESALE_PRICING_MODES.PER_PRODUCT);
  // Kept as text, so that the field can be empty or half typed. It becomes a number only on
  // submit.
  const [percent, setPercent] = useState(String(props.discountPercent));
  const [isSaving, setIsSaving] = useState(false);
  const submit = async () => {
    // Ignores a second submit while the first is still being saved.
    if (isSaving) return;
    setIsSaving(true);
    try {
      // The percentage is saved in either mode, even when its field is hidden. An empty text, a 0
      // or something that isn't a number falls back to the default: "" becomes 0, which is falsy.
      // "15" goes on as 15 and is then limited.
      await savePricing({
        catalogWholesalePricingConfigured: true,
        catalogWholesalePricingMode: mode,
        catalogWholesaleDiscountPercent: limitDiscountPercent(Number(percent) || DEFAULT_DISCOUNT_PERCENT),
      });
      // Runs only once saving has succeeded, and before the dialog is closed.
      onSaved();
      onClose();
    } catch {
      showNotification("No se pudo guardar la configuracion mayorista.", "error");
    } finally {
      // Also runs after a failure, so that the person can submit again.
      setIsSaving(false);
    }
  };
  return (
    <FormDialog
      title="Configurar precios mayoristas"
      maxWidth="sm:max-w-md"
      submitLabel="Continuar"
      isSaving={isSaving}
      onSubmit={submit}
      onClose={onClose}
    >
      <p className="text-muted">
        Es el primer producto mayorista. Elige cómo calcular los precios; podrás cambiarlo después en Ajustes del
        catalogo.
      </p>
      <div className="flex flex-col gap-2">
        {MODES.map(({ mode: option, title, detail }) => (
          <button
            key={option}
            type="button"
            aria-pressed={option === mode}
            onClick={() => setMode(option)}
            className={`rounded-control border px-3 py-2.5 text-left ${option === mode ? "border-chosen bg-chosen text-on-chosen" : "border-line hover:border-ink"}`}
          >
            <span className="block font-medium">{title}</span>
            <span className="block text-small opacity-75">{detail}</span>
          </button>
        ))}
      </div>
      {mode === WHOLESALE_PRICING_MODES.GLOBAL_DISCOUNT && (
        <QuorviNumberField
          label="Porcentaje de descuento"
          allowDecimal
          value={percent}
          onChange={({ target }) => setPercent(target.value)}
        />
      )}
    </FormDialog>
  );
}
