/*
 * Works out whether a restaurant serves at tables, at a counter or both. Explicit switches are
 * combined with a preset for its kind, so a restaurant that never set anything still gets an
 * answer.
 */
import { toFields } from "../core/rules/cloudValues";
import { asArray, toLowerText } from "../core/rules/text";

interface RestaurantServices {
  tableService: boolean;
  counterService: boolean;
}

const atTables: RestaurantServices = { tableService: true, counterService: false };
const atCounter: RestaurantServices = { tableService: false, counterService: true };

/** How each kind of restaurant begins. */
const presets = new Map<string, RestaurantServices>(
  Object.entries({
    full_service: atTables,
    quick_service: atCounter,
    cafe_bakery: { tableService: true, counterService: true },
    bar_nightlife: atTables,
    delivery_first: atCounter,
  }),
);

/** Where a restaurant serves its guests: as it was switched, else as others of its kind do. */
export function getRestaurantServices(restaurant: unknown): RestaurantServices {
  const { operatingModel, capabilities, supportedServiceModes } = toFields(restaurant);
  // Case and outer spaces don't matter: " Cafe_Bakery " finds its preset. An unknown or absent
  // kind counts as table service.
  const preset = presets.get(toLowerText(operatingModel).trim()) ?? atTables;
  const switches = toFields(capabilities);
  const isOn = (service: keyof RestaurantServices) => {
    const isSwitchedOn = switches[service];
    // A stored false is a decision and beats the preset, while the text "false" is ignored.
    return typeof isSwitchedOn === "boolean" ? isSwitchedOn : preset[service];
  };
  return {
    tableService: isOn("tableService") || asArray(supportedServiceModes).includes("table"),
    counterService: isOn("counterService"),
  };
}
