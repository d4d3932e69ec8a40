import { ChevronRight } from "lucide-react";
import { useState } from "react";
import type { IdentityValues } from "../admin/settings/fields/identitySettings";
import { FieldGrid, NumberSetting } from "../admin/settings/SettingsFields";
import type { SettingsSectionProps } from "../admin/settings/settingsSection";
import { toFields } from "../core/rules/cloudValues";
import type { CartValues } from "../pos/settings/cartSettings";
import { QuorviSwitch } from "../ui/controls/QuorviToggles";
import { QuorviModal } from "../ui/modal/QuorviModal";
import {
  getRestaurantPosPaymentLabels,
  normalizeRestaurantPaymentSettings,
  type RestaurantPaymentMethod,
  type RestaurantPaymentSettings,
  restaurantPaymentMethods,
} from "./paymentSettings";

export type RestaurantCounterValues = Pick<IdentityValues, "restaurant"> & CartValues;

type CounterProps = Pick<SettingsSectionProps<RestaurantCounterValues>, "values" | "change" | "showNotification">;

const DESCRIPTIONS: Record<RestaurantPaymentMethod, string> = {
  cash: "Habilita el cálculo de recibido y devuelta.",
  card: "Registra pagos realizados con datáfono o terminal externa.",
  transfer: "Registra transferencias y su referencia opcional.",
};

/** What the restaurant's counter takes, and how much it may take off. */
export function RestaurantCounterSettings(props: CounterProps) {
  const [openDialog, setOpenDialog] = useState<"payments" | "discounts">();
  const close = () => setOpenDialog(undefined);
  const { restaurant } = props.values;
  const dialog = { onClose: close, mobileFull: true, allowTouchScroll: true, backLayerPriority: 940 };
  return (
    <>
      <DialogCard
        data-quorvi-restaurant-payment-settings="true"
        title="Medios aceptados"
        text="Define qué puede registrar caja: efectivo, tarjeta y transferencia."
        state={getRestaurantPosPaymentLabels(restaurant).join(" · ")}
        onClick={() => setOpenDialog("payments")}
      />
      <DialogCard
        data-quorvi-restaurant-discount-settings="true"
        title="Descuentos y autorizaciones"
        text="Activa descuentos solo si el restaurante los usa y define límites claros para caja."
        state={normalizeRestaurantPaymentSettings(restaurant).discountsEnabled ? "Activos" : "Desactivados"}
        onClick={() => setOpenDialog("discounts")}
      />
      <QuorviModal
        {...dialog}
        isOpen={openDialog === "payments"}
        title="Medios aceptados en caja"
        backLayerId="admin:restaurant:cashier-payment-methods"
      >
        <AcceptedMethods {...props} />
      </QuorviModal>
      <QuorviModal
        {...dialog}
        isOpen={openDialog === "discounts"}
        title="Descuentos y autorizaciones"
        backLayerId="admin:restaurant:discount-policy"
      >
        <DiscountPolicy {...props} />
      </QuorviModal>
    </>
  );
}

interface DialogCardProps {
  title: string;
  text: string;
  state: string;
  onClick: () => void;
}

function DialogCard({ title, text, state, ...button }: DialogCardProps) {
  return (
    <button
      {...button}
      type="button"
      className="flex items-center gap-3 rounded-card border border-line bg-surface p-4 text-left hover:border-muted"
    >
      <span className="flex min-w-0 flex-1 flex-col gap-1">
        <span className="font-semibold">{title}</span>
        <span className="text-muted text-small">{text}</span>
        <span className="font-medium text-small">{state}</span>
      </span>
      <ChevronRight size={18} aria-hidden className="shrink-0 text-muted" />
    </button>
  );
}

/** Whatever else the restaurant has stored stays beside it. */
function changePayments({ values, change }: CounterProps, patch: Partial<RestaurantPaymentSettings>): void {
  const { restaurant } = values;
  change({ restaurant: { ...restaurant, paymentSettings: { ...toFields(restaurant.paymentSettings), ...patch } } });
}

function AcceptedMethods(props: CounterProps) {
  const { values, change, showNotification } = props;
  const { acceptedMethods } = normalizeRestaurantPaymentSettings(values.restaurant);
  const accept = (method: RestaurantPaymentMethod, isAccepted: boolean) => {
    const others = acceptedMethods.filter((id) => id !== method);
    if (!isAccepted && others.length === 0) {
      showNotification("El restaurante debe conservar al menos un medio de pago.", "error");
      return;
    }
    changePayments(props, { acceptedMethods: isAccepted ? [...others, method] : others });
  };
  return (
    <div className="flex flex-col gap-3">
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
      {acceptedMethods.includes("card") && (
        <QuorviSwitch
          label="Recargo para pagos con tarjeta"
          description="Úsalo únicamente si la política comercial y la regulación aplicable lo permiten."
          checked={values.cardSurchargeEnabled}
          onChange={({ target }) => change({ cardSurchargeEnabled: target.checked })}
        />
      )}
      {acceptedMethods.includes("card") && values.cardSurchargeEnabled && (
        <NumberSetting
          label="Porcentaje de recargo"
          placeholder="0"
          allowDecimal
          value={values.cardSurchargePercent}
          onChange={(cardSurchargePercent) => change({ cardSurchargePercent })}
        />
      )}
      <p className="text-muted text-small">
        Si hay dos o más medios activos, Quorvi permite pago mixto sin convertirlo en un medio adicional.
      </p>
    </div>
  );
}

function DiscountPolicy(props: CounterProps) {
  const { values, change } = props;
  const { discountsEnabled } = normalizeRestaurantPaymentSettings(values.restaurant);
  return (
    <div className="flex flex-col gap-3">
      <QuorviSwitch
        label="Permitir descuentos en restaurante"
        description="Al desactivarlo, Caja no verá controles para aplicar nuevos descuentos. Los descuentos históricos se conservan."
        checked={discountsEnabled}
        onChange={({ target }) => changePayments(props, { discountsEnabled: target.checked })}
      />
      {discountsEnabled && (
        <>
          <FieldGrid>
            <NumberSetting
              label="Máximo visible (%)"
              value={values.discountMaxVisible}
              onChange={(discountMaxVisible) => change({ discountMaxVisible })}
            />
            <NumberSetting
              label="Incrementos de (%)"
              value={values.discountStep}
              onChange={(discountStep) => change({ discountStep })}
            />
            <NumberSetting
              label="Máximo autorizado para Caja (%)"
              value={values.cashierMaxDiscount}
              onChange={(cashierMaxDiscount) => change({ cashierMaxDiscount })}
            />
          </FieldGrid>
          <QuorviSwitch
            label="Permitir porcentaje manual"
            description="Caja podrá escribir un porcentaje dentro de su límite; valores superiores siguen el flujo de autorización."
            checked={values.discountManualEnabled}
            onChange={({ target }) => change({ discountManualEnabled: target.checked })}
          />
        </>
      )}
    </div>
  );
}
