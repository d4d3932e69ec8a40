import { useState } from "react";
import { FoldedBlock } from "../../../store-settings/FoldedBlock";
import { SettingsBlock } from "../../../store-settings/SettingsFields";
import { QuorviSelect } from "../../../ui/controls/QuorviSelect";
import { QuorviCheckbox, QuorviSwitch } from "../../../ui/controls/QuorviToggles";
import type { RestaurantTaskProps } from "../hub/restaurantHub";
import {
  getOperatingModelDefaults,
  type RestaurantCapability,
  resolveRestaurantOperatingModel,
  restaurantCapabilityOptions,
  restaurantOperatingModelOptions,
} from "../operatingModel";
import { readServiceModes } from "../readServiceModes";
import { findSwitchLock, sellsAtCounter, switchCapability, takesOrders } from "../serviceModes";

const MODEL_OPTIONS = restaurantOperatingModelOptions.map(({ id, label, description }) => ({
  value: id,
  label: `${label} — ${description}`,
}));

const SERVICE_MODES = [
  { mode: "table", capability: "tableService", label: "A mesa" },
  { mode: "pickup", capability: "pickup", label: "Recoger" },
  { mode: "delivery", capability: "delivery", label: "Domicilio" },
] as const;

/** What kind of restaurant it is, and how it serves its guests. */
export function ModelTask({ hub }: RestaurantTaskProps) {
  const { restaurant, capabilities, server, updateRestaurant } = hub;
  const [isFoldOpen, setFoldOpen] = useState(false);
  const modes = readServiceModes(restaurant.supportedServiceModes);
  const shown = { ...capabilities, counterService: sellsAtCounter(restaurant) };
  const describeSwitch = (capability: RestaurantCapability, isOn: boolean, description = "") => {
    const lock = isOn && findSwitchLock(restaurant, capability);
    return {
      checked: isOn,
      disabled: Boolean(lock),
      description: lock || description,
      onChange: () => updateRestaurant(switchCapability(restaurant, capability, !isOn)),
    };
  };
  return (
    <>
      <SettingsBlock
        title="Modelo operativo"
        text="Quorvi usa este modelo para mostrar solo las herramientas que encajan con la operación. Puedes personalizar cada capacidad."
      >
        <QuorviSelect
          id="restaurant-operating-model"
          ariaLabel="Modelo operativo"
          modalTitle="Seleccionar modelo operativo"
          wrapOptionLabels
          options={MODEL_OPTIONS}
          value={resolveRestaurantOperatingModel(restaurant).model}
          onChange={(model) => updateRestaurant(getOperatingModelDefaults(model))}
        />
      </SettingsBlock>
      <FoldedBlock
        title="Personalizar capacidades"
        isOpen={isFoldOpen}
        onToggle={() => setFoldOpen((isOpen) => !isOpen)}
      >
        {restaurantCapabilityOptions.map(({ key, label, description }) => (
          <QuorviSwitch key={key} label={label} {...describeSwitch(key, shown[key], description)} />
        ))}
      </FoldedBlock>
      <SettingsBlock title="Pedidos de los comensales">
        <QuorviSwitch
          label="Pedidos autónomos en mesa"
          {...describeSwitch(
            "selfOrdering",
            takesOrders(restaurant, "selfOrdering"),
            server.transactionalOrdering
              ? "Preferencia comercial activa; backend transaccional verificado."
              : "Puedes configurarlo ahora; Quorvi lo mantendrá protegido hasta verificar el backend.",
          )}
        />
        <QuorviSwitch
          label="Pedidos a domicilio"
          {...describeSwitch(
            "delivery",
            takesOrders(restaurant, "delivery"),
            server.authoritativeDeliveryQuotes
              ? "Cotización autoritativa por ruta disponible."
              : "La preferencia se guarda, pero los pedidos seguirán protegidos hasta verificar Maps y el backend.",
          )}
        />
      </SettingsBlock>
      <SettingsBlock
        title="Modalidades del restaurante"
        text="Activa únicamente los recorridos que realmente atiende esta sede."
      >
        {SERVICE_MODES.map(({ mode, capability, label }) => (
          <QuorviCheckbox key={mode} label={label} {...describeSwitch(capability, modes.includes(mode))} />
        ))}
      </SettingsBlock>
    </>
  );
}
