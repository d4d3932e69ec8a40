/*
 * Chooses the operating model of a restaurant and lets its capabilities be switched one by one.
 * One helper gives the switches and checkboxes their state, lock, description and handler, so a
 * capability that appears in several blocks obeys the same lock. Pickup goes through its own
 * function in the hub; other changes become a patch of the restaurant. Apart from the open fold,
 * nothing is kept in local state.
 */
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
import { findSwitchLock, listServedModes, sellsAtCounter, switchCapability, takesOrders } from "../serviceModes";

const MODEL_OPTIONS = restaurantOperatingModelOptions.map(({ id, label, description }) => ({
  value: id,
  label: `${label} — ${description}`,
}));

/** A kitchen has stations as soon as somebody sets one up, so nothing hangs on that switch. */
const SHOWN_CAPABILITIES = restaurantCapabilityOptions.filter(({ key }) => key !== "kitchenStations");

/**
 * Pairs the name of a served mode with the capability that turns it on. They differ for tables:
 * "table" is looked up among the modes, "tableService" is switched.
 */
const SERVICE_MODES = [
  { mode: "table", capability: "tableService", label: "A mesa" },
  { mode: "pickup", capability: "pickup", label: "Recoger" },
  { mode: "delivery", capability: "delivery", label: "Domicilio" },
] as const;

/** What kind of restaurant it is, and how it serves its guests. */
export function ModelTask({ hub }: RestaurantTaskProps) {
  const { restaurant, capabilities, offersPickup, server, updateRestaurant, switchPickup } = hub;
  const [isFoldOpen, setFoldOpen] = useState(false);
  const modes = listServedModes(hub);
  // Pickup and counter service are shown by what the hub and the restaurant's sales say,
  // overriding the plain capability flags.
  const shown = { ...capabilities, pickup: offersPickup, counterService: sellsAtCounter(restaurant) };
  // The model's defaults are saved first, then its pickup default is sent through switchPickup as
  // well. Without that second step the pickup shown, which is read from offersPickup, could
  // disagree with the new model.
  const chooseModel = (id: string) => {
    const defaults = getOperatingModelDefaults(id, restaurant);
    updateRestaurant(defaults);
    switchPickup(defaults.capabilities.pickup);
  };
  // The caller says whether the switch is on, because the blocks judge that differently: by
  // capability, by orders taken or by modes served.
  const describeSwitch = (capability: RestaurantCapability, isOn: boolean, description = "") => {
    // A lock is looked up only for a switch that is on. It can stop somebody turning a capability
    // off, but never turning it on.
    const lock = isOn && findSwitchLock(hub, capability);
    return {
      checked: isOn,
      disabled: Boolean(lock),
      description: lock || description,
      // The event is ignored and the shown state is inverted, which lets switches and checkboxes
      // share this handler.
      onChange: () =>
        capability === "pickup" ? switchPickup(!isOn) : updateRestaurant(switchCapability(hub, capability, !isOn)),
    };
  };
  // What the server supports changes only the descriptions in the guest order block. The switches
  // there still work, so a restaurant can be set up in advance.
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
          onChange={chooseModel}
        />
      </SettingsBlock>
      <FoldedBlock
        title="Personalizar capacidades"
        isOpen={isFoldOpen}
        onToggle={() => setFoldOpen((isOpen) => !isOpen)}
      >
        {SHOWN_CAPABILITIES.map(({ key, label, description }) => (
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
              ? "Los comensales piden desde su propio teléfono."
              : "Puedes configurarlo ahora; los comensales podrán pedir cuando Quorvi lo active.",
          )}
        />
        <QuorviSwitch
          label="Pedidos a domicilio"
          {...describeSwitch(
            "delivery",
            takesOrders(restaurant, "delivery"),
            server.authoritativeDeliveryQuotes
              ? "El domicilio se cobra según la ruta."
              : "Puedes configurarlo ahora; se recibirán domicilios cuando Quorvi pueda calcular las rutas.",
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
