/*
 * Lets the restaurant choose its means of payment, and the surcharge on cards while these are
 * accepted. The dialog keeps no state of its own: it reads the methods from the values it is given
 * and hands each switch to change at once, so there is no separate step for saving. The methods
 * are part of the restaurant's settings, whereas the surcharge has keys of its own beside them.
 */
import { NumberSetting } from "../store-settings/SettingsFields";
import { QuorviSwitch } from "../ui/controls/QuorviToggles";
import { QuorviModal } from "../ui/modal/QuorviModal";
import { COUNTER_DIALOG, type CounterDialogProps } from "./counterDialog";
import {
  changeRestaurantPayments,
  normalizeRestaurantPaymentSettings,
  type RestaurantPaymentMethod,
  restaurantPaymentMethods,
} from "./settings/paymentSettings";

/**
 * Keyed by the method type, so a new method doesn't compile until it has a description.
 */
const DESCRIPTIONS: Record<RestaurantPaymentMethod, string> = {
  cash: "Habilita el cálculo de recibido y devuelta.",
  card: "Registra pagos realizados con datáfono o terminal externa.",
  transfer: "Registra transferencias y su referencia opcional.",
};

/** Sets how guests can pay at the counter. At least one way has to stay. */
export function AcceptedMethodsDialog({ values, change, showNotification, onClose }: CounterDialogProps) {
  const { restaurant } = values;
  const { acceptedMethods } = normalizeRestaurantPaymentSettings(restaurant);
  const accept = (method: RestaurantPaymentMethod, isAccepted: boolean) => {
    // Taking the method out first serves both directions: switching off keeps the rest, and
    // switching on appends it without a duplicate. With cash, card and transfer accepted, card off
    // leaves cash and transfer, and card on again gives cash, transfer, card.
    const others = acceptedMethods.filter((id) => id !== method);
    // Refusing means leaving before change is called. The switch shows the stored value, so the
    // last method stays on.
    if (!isAccepted && others.length === 0) {
      showNotification("El restaurante debe conservar al menos un medio de pago.", "error");
      return;
    }
    const methods = isAccepted ? [...others, method] : others;
    change({ restaurant: changeRestaurantPayments(restaurant, { acceptedMethods: methods }) });
  };
  return (
    <QuorviModal
      {...COUNTER_DIALOG}
      isOpen
      onClose={onClose}
      title="Medios aceptados en caja"
      backLayerId="admin:restaurant:cashier-payment-methods"
    >
      <div>
        <p className="font-semibold">Cobro interno del restaurante</p>
        <p className="mt-1 text-muted text-small">
          Esta selección se aplica a pedidos de mostrador y cuentas de mesa. La pasarela del menú digital se configura
          por separado.
        </p>
      </div>
      {restaurantPaymentMethods.map(({ id, label }) => (
        <QuorviSwitch
          key={id}
          label={label}
          description={DESCRIPTIONS[id]}
          checked={acceptedMethods.includes(id)}
          onChange={({ target }) => accept(id, target.checked)}
        />
      ))}
      {acceptedMethods.includes("card") && <CardSurcharge values={values} change={change} />}
      <p className="text-muted text-small">
        Si hay dos o más medios activos, Quorvi permite pago mixto sin convertirlo en un medio adicional.
      </p>
    </QuorviModal>
  );
}

/**
 * Gets only keys outside the restaurant's own settings. Hiding this part, or the percentage within
 * it, resets nothing: a stored percentage is there again when the switch comes back on.
 */
function CardSurcharge({ values, change }: Pick<CounterDialogProps, "values" | "change">) {
  return (
    <>
      <QuorviSwitch
        label="Recargo para pagos con tarjeta"
        description="Úsalo únicamente si la política comercial y la regulación aplicable lo permiten."
        checked={values.cardSurchargeEnabled}
        onChange={({ target }) => change({ cardSurchargeEnabled: target.checked })}
      />
      {values.cardSurchargeEnabled && (
        <NumberSetting
          label="Porcentaje de recargo"
          placeholder="0"
          allowDecimal
          value={values.cardSurchargePercent}
          onChange={(cardSurchargePercent) => change({ cardSurchargePercent })}
        />
      )}
    </>
  );
}
