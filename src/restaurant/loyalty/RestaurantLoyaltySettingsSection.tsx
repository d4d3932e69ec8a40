/*
 * Shows the rules of the points programme as a form with a worked example below it. Nothing is
 * kept here: each render normalises what the restaurant holds, and each change goes out through
 * the hub and returns as a new restaurant. The same limits that the normalising uses are given to
 * the number fields.
 */
import { formatMoney } from "../../core/rules/money";
import { FieldGrid, SettingsBlock } from "../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../ui/controls/BoundedNumberField";
import { QuorviCheckbox } from "../../ui/controls/QuorviToggles";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { isMoneyInThousands } from "../settings/proposedAmounts";
import {
  getEarnedPoints,
  getLoyaltyLimits,
  loyaltyAmounts,
  normalizeRestaurantLoyaltySettings,
  type RestaurantLoyaltySettings,
} from "./restaurantLoyaltyDomain";

/**
 * The keys are the names of the settings and also decide which number fields appear, and in what
 * order.
 */
const numberLabels = {
  earnPoints: "Puntos ganados",
  earnSpendUnit: "Por cada compra de",
  pointValue: "Valor de 1 punto",
  minimumRedemptionPoints: "Mínimo para redimir",
  maximumRedemptionPercent: "Máximo de la cuenta (%)",
};

/** What regular guests collect, and what it is worth to them. */
export function RestaurantLoyaltySettingsSection({ hub: { restaurant, updateRestaurant } }: RestaurantTaskProps) {
  // A restaurant without loyalty settings gets the defaults here, switched off.
  const settings = normalizeRestaurantLoyaltySettings(restaurant.loyalty);
  // The patch is laid over the complete settings, so one changed field doesn't drop the others.
  // Switching off only turns `enabled` to false, and the numbers stay.
  const change = (patch: Partial<RestaurantLoyaltySettings>) =>
    updateRestaurant({ loyalty: { ...settings, ...patch } });
  const limits = getLoyaltyLimits();
  // The example follows the scale of the currency. With the default rules 50,000 earns 50 points
  // worth 500, and 50 earns 50 points worth 0.50.
  const spent = isMoneyInThousands() ? 50_000 : 50;
  const points = getEarnedPoints(spent, settings);
  return (
    <div data-quorvi-restaurant-loyalty="true">
      <SettingsBlock
        title="Fidelización y puntos"
        text="Una sola cuenta por comensal registrado, con saldo y movimientos validados en servidor."
      >
        <QuorviCheckbox
          label="Activada"
          checked={settings.enabled}
          onChange={({ target }) => change({ enabled: target.checked })}
        />
        <fieldset disabled={!settings.enabled} className="min-w-0 disabled:opacity-50">
          <legend className="sr-only">Reglas de los puntos</legend>
          <FieldGrid>
            {loyaltyNumbers.map((name) => (
              <BoundedNumberField
                key={name}
                label={numberLabels[name]}
                {...limits[name]}
                isMoney={loyaltyAmounts.includes(name)}
                value={settings[name]}
                onChange={(value) => change({ [name]: value })}
              />
            ))}
          </FieldGrid>
        </fieldset>
        <p className="rounded-control bg-surface-2 px-3 py-2">
          Ejemplo: una compra de {formatMoney(spent)} gana <strong>{points} puntos</strong>, equivalentes a{" "}
          {formatMoney(points * settings.pointValue)} al redimir.
        </p>
        <p className="text-muted text-small">
          Se exige consentimiento explícito, no se otorgan puntos por propina y las reversiones quedan auditadas sin
          saldo negativo.
        </p>
      </SettingsBlock>
    </div>
  );
}

/**
 * Standing below the component is fine, because the list is first read on rendering, when the
 * module has run to its end.
 */
const loyaltyNumbers = Object.keys(numberLabels) as (keyof typeof numberLabels)[];
