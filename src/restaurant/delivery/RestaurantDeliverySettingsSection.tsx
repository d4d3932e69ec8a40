import { Plus, Trash2 } from "lucide-react";
import { toFields } from "../../core/rules/cloudValues";
import { ChoiceSetting, SettingsBlock } from "../../store-settings/SettingsFields";
import { BoundedNumberField } from "../../ui/controls/BoundedNumberField";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviSwitch } from "../../ui/controls/QuorviToggles";
import { RowButton } from "../../ui/controls/RowButton";
import { FoldedSection } from "../../ui/FoldedSection";
import {
  getEditedDeliveryPricing,
  MOST_BANDS,
  MOST_ZONES,
  type RestaurantDeliveryPricing,
} from "../settings/deliveryPricing";
import type { RestaurantTaskProps } from "../settings/hub/restaurantHub";
import { normalizeRestaurantLocation } from "../settings/location";
import { DeliveryZoneFields } from "./DeliveryZoneFields";
import { isValidGeoPoint } from "./deliveryQuote";
import { createDeliveryBand, createDeliveryZone, describeUnpricedDistance, describeUnusedBand } from "./pricingEdits";

interface PricingProps {
  pricing: RestaurantDeliveryPricing;
  change: (patch: Partial<RestaurantDeliveryPricing>) => void;
}

/** Hints stand below the fields, so that the fields of a row begin at the same height. */
const FIELDS = "grid items-start gap-3 sm:grid-cols-2";

/** How far the restaurant brings its dishes, and for how much. */
export function RestaurantDeliverySettingsSection({ hub }: RestaurantTaskProps) {
  const { deliveryPricing } = hub.restaurant;
  const pricing = getEditedDeliveryPricing(deliveryPricing);
  const location = normalizeRestaurantLocation(hub.restaurant.location);
  const change: PricingProps["change"] = (patch) =>
    hub.updateRestaurant({ deliveryPricing: { ...toFields(deliveryPricing), ...pricing, ...patch } });
  const { zones } = pricing;
  return (
    <section
      aria-label="Cobertura y precio del domicilio"
      data-restaurant-delivery-pricing="true"
      className="flex flex-col gap-4"
    >
      <div className="flex flex-col gap-3 rounded-card border border-line bg-surface p-4">
        <QuorviSwitch
          label="Cotización por ubicación"
          description="Solo aparece en el enlace público de domicilios."
          checked={pricing.enabled}
          onChange={({ target }) => change({ enabled: target.checked })}
        />
        {pricing.enabled && !isValidGeoPoint(location) && (
          <div className="flex flex-wrap items-center justify-between gap-2 rounded-control bg-warn-ground p-3 text-small text-warn">
            Falta la ubicación del restaurante: sin ella nadie recibe un precio.
            <QuorviSecondaryButton onClick={() => hub.openTask("deliveryLocation")}>
              Poner ubicación
            </QuorviSecondaryButton>
          </div>
        )}
        <GeneralFields pricing={pricing} change={change} />
        <RareFields pricing={pricing} change={change} />
      </div>
      <Bands pricing={pricing} change={change} />
      <SettingsBlock
        title="Zonas especiales"
        text="Círculos geográficos para excluir sectores o cobrar un recargo. Una exclusión siempre tiene prioridad."
      >
        {zones.map((zone, index) => (
          <DeliveryZoneFields
            key={zone.id || index}
            zone={zone}
            position={index + 1}
            restaurant={location}
            onChange={(patch) => change({ zones: zones.with(index, { ...zone, ...patch }) })}
            onRemove={() => change({ zones: zones.toSpliced(index, 1) })}
          />
        ))}
        <QuorviSecondaryButton
          icon={Plus}
          aria-label="Agregar zona"
          disabled={zones.length >= MOST_ZONES}
          onClick={() => change({ zones: [...zones, createDeliveryZone(zones, location)] })}
          className="self-start"
        >
          Agregar
        </QuorviSecondaryButton>
      </SettingsBlock>
    </section>
  );
}

function GeneralFields({ pricing, change }: PricingProps) {
  return (
    <div className={FIELDS}>
      <div className="sm:col-span-2">
        <BoundedNumberField
          label="Cobertura máxima (km)"
          hint={describeUnpricedDistance(pricing)}
          min={0.1}
          max={100}
          decimals={1}
          value={pricing.maxRadiusKm}
          onChange={(maxRadiusKm) => change({ maxRadiusKm })}
        />
      </div>
      <BoundedNumberField
        isMoney
        label="Pedido mínimo"
        min={0}
        max={100_000_000}
        value={pricing.minimumOrder}
        onChange={(minimumOrder) => change({ minimumOrder })}
      />
      <BoundedNumberField
        isMoney
        label="Domicilio gratis desde"
        hint="Usa 0 para desactivarlo."
        min={0}
        max={100_000_000}
        value={pricing.freeDeliveryThreshold}
        onChange={(freeDeliveryThreshold) => change({ freeDeliveryThreshold })}
      />
      <BoundedNumberField
        label="Tiempo mínimo estimado (min)"
        min={5}
        max={240}
        value={pricing.estimatedMinutesMin}
        onChange={(estimatedMinutesMin) => change({ estimatedMinutesMin })}
      />
      <BoundedNumberField
        label="Tiempo máximo estimado (min)"
        min={5}
        max={360}
        value={pricing.estimatedMinutesMax}
        onChange={(estimatedMinutesMax) => change({ estimatedMinutesMax })}
      />
    </div>
  );
}

/** Most restaurants leave them as they come. */
function RareFields({ pricing, change }: PricingProps) {
  return (
    <FoldedSection title="Ruta y cierre de pedidos">
      <div className={FIELDS}>
        <BoundedNumberField
          label="Factor preliminar en el navegador"
          hint="Solo orienta antes de confirmar. Se cobra según la ruta real."
          min={1}
          max={2}
          decimals={2}
          value={pricing.routeFactor}
          onChange={(routeFactor) => change({ routeFactor })}
        />
        <ChoiceSetting
          label="Vehículo para calcular la ruta"
          value={pricing.travelMode}
          options={[
            { value: "DRIVE", label: "Carro" },
            { value: "TWO_WHEELER", label: "Moto" },
          ]}
          onChange={(travelMode) => change({ travelMode })}
        />
        <ChoiceSetting
          label="Cerrar orden pagada"
          value={pricing.paidAutoCloseStage}
          options={[
            { value: "delivery", label: "Al confirmar entrega" },
            { value: "dispatch", label: "Al despachar" },
          ]}
          onChange={(paidAutoCloseStage) => change({ paidAutoCloseStage })}
        />
      </div>
    </FoldedSection>
  );
}

function Bands({ pricing, change }: PricingProps) {
  const { bands } = pricing;
  return (
    <SettingsBlock title="Franjas por distancia">
      {bands.map((band, index) => {
        const unused = describeUnusedBand(pricing, index);
        return (
          <fieldset key={band.id} className="flex flex-col gap-1">
            <legend className="sr-only">Franja {index + 1}</legend>
            <div className="quorvi-field-row grid grid-cols-[1fr_1fr_auto] gap-x-3">
              <BoundedNumberField
                label="Hasta km"
                min={0.1}
                max={100}
                decimals={1}
                value={band.upToKm}
                onChange={(upToKm) => change({ bands: bands.with(index, { ...band, upToKm }) })}
              />
              <BoundedNumberField
                isMoney
                label="Precio"
                min={0}
                max={10_000_000}
                value={band.fee}
                onChange={(fee) => change({ bands: bands.with(index, { ...band, fee }) })}
              />
              <RowButton
                icon={Trash2}
                name={`Eliminar franja ${index + 1}`}
                disabled={bands.length === 1}
                onClick={() => change({ bands: bands.toSpliced(index, 1) })}
              />
            </div>
            {unused && (
              <p role="status" className="text-small text-warn">
                {unused}
              </p>
            )}
          </fieldset>
        );
      })}
      <QuorviSecondaryButton
        icon={Plus}
        aria-label="Agregar franja"
        disabled={bands.length >= MOST_BANDS}
        onClick={() => change({ bands: [...bands, createDeliveryBand(bands)] })}
        className="self-start"
      >
        Agregar
      </QuorviSecondaryButton>
    </SettingsBlock>
  );
}
