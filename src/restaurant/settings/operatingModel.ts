/*
 * Works out what a restaurant uses from its stored settings, and builds the patches that change
 * it. Reading goes from the kind to its preset, then to the stored switches, and last to the
 * settings that serve guests directly, which can only turn something on. Because of that last
 * step, a patch has to change those settings together with the capabilities, or the old ones would
 * switch a capability back on. The functions store nothing: the caller merges the returned members
 * into the settings.
 */
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray, toLowerText } from "../../core/rules/text";

/** What a restaurant can use of Quorvi, in the order in which people read it. */
export const restaurantCapabilityOptions = [
  { key: "tableService", label: "Servicio a mesa", description: "Mesas, meseros y entrega al comensal." },
  { key: "counterService", label: "Servicio en caja", description: "Pedidos tomados y cobrados en mostrador." },
  {
    key: "selfOrdering",
    label: "Pedido autónomo QR",
    description: "Cada comensal elige y la mesa consolida una sola orden.",
  },
  { key: "pickup", label: "Recoger en local", description: "Pedidos preparados para entrega en mostrador." },
  { key: "delivery", label: "Domicilios", description: "Cotización, preparación, despacho y seguimiento." },
  { key: "kitchenDisplay", label: "Pantalla de cocina", description: "Tickets, tiempos y expedición en KDS." },
  { key: "kitchenStations", label: "Estaciones de cocina", description: "Enrutamiento por estación y capacidad." },
  { key: "floorPlan", label: "Plano de mesas", description: "Distribución visual de salones y mesas." },
  { key: "guestFlow", label: "Reservas y espera", description: "Reservas, lista de espera y ocupación." },
  {
    key: "gastronomy",
    label: "Ingeniería de menú",
    description: "Recetas, disponibilidad y datos gastronómicos.",
  },
  { key: "loyalty", label: "Fidelización", description: "Cuenta del comensal, puntos y beneficios." },
  { key: "aggregators", label: "Agregadores", description: "Canales externos y conciliación de pedidos." },
  { key: "catering", label: "Eventos y catering", description: "Pedidos grandes y servicios programados." },
  { key: "fiscal", label: "Fiscal y propina", description: "Impuestos, propina y proveedor documental." },
] as const;

/**
 * Derived from the list, so a new option becomes a valid key at once. It is off in every kind of
 * restaurant until `presets` names it or a setting turns it on.
 */
export type RestaurantCapability = (typeof restaurantCapabilityOptions)[number]["key"];

export type RestaurantCapabilities = Readonly<Record<RestaurantCapability, boolean>>;

/**
 * A new kind also needs an entry in `presets`, which doesn't compile without one for each id.
 */
export const restaurantOperatingModelOptions = [
  {
    id: "full_service",
    label: "Servicio a mesa",
    description: "Meseros, salones, mesas, cuentas y cocina por estaciones.",
  },
  {
    id: "quick_service",
    label: "Servicio rápido",
    description: "Caja primero, recogida ágil, KDS y alto volumen.",
  },
  {
    id: "cafe_bakery",
    label: "Café o panadería",
    description: "Mostrador, mesas opcionales, recogida y producción sencilla.",
  },
  {
    id: "bar_nightlife",
    label: "Bar o gastrobar",
    description: "Mesas, cursos, cuentas separadas y operación nocturna.",
  },
  {
    id: "delivery_first",
    label: "Cocina y domicilios",
    description: "Domicilios, recogida, agregadores y despacho sin salón.",
  },
] as const;

export type RestaurantOperatingModel = (typeof restaurantOperatingModelOptions)[number]["id"];

/** The capabilities with which each kind of restaurant begins. */
const presets: Record<RestaurantOperatingModel, readonly RestaurantCapability[]> = {
  full_service: [
    "tableService",
    "selfOrdering",
    "pickup",
    "delivery",
    "kitchenDisplay",
    "kitchenStations",
    "floorPlan",
    "guestFlow",
    "gastronomy",
    "loyalty",
    "fiscal",
  ],
  quick_service: [
    "counterService",
    "selfOrdering",
    "pickup",
    "delivery",
    "kitchenDisplay",
    "kitchenStations",
    "gastronomy",
    "loyalty",
    "aggregators",
    "fiscal",
  ],
  cafe_bakery: [
    "tableService",
    "counterService",
    "selfOrdering",
    "pickup",
    "delivery",
    "kitchenDisplay",
    "gastronomy",
    "loyalty",
    "catering",
    "fiscal",
  ],
  bar_nightlife: [
    "tableService",
    "selfOrdering",
    "kitchenDisplay",
    "kitchenStations",
    "floorPlan",
    "guestFlow",
    "gastronomy",
    "loyalty",
    "fiscal",
  ],
  delivery_first: [
    "counterService",
    "pickup",
    "delivery",
    "kitchenDisplay",
    "kitchenStations",
    "gastronomy",
    "aggregators",
    "catering",
    "fiscal",
  ],
};

/**
 * Asks about each option once, so the record is complete and in the options' order.
 * `Object.fromEntries` loses the exact keys, hence the cast.
 */
function describeCapabilities(isOn: (key: RestaurantCapability) => boolean): RestaurantCapabilities {
  return Object.fromEntries(restaurantCapabilityOptions.map(({ key }) => [key, isOn(key)])) as RestaurantCapabilities;
}

function readModel(stored: unknown): RestaurantOperatingModel {
  // " Quick_Service " is read as "quick_service"; whatever matches no id becomes full service.
  const id = toLowerText(stored).trim();
  return restaurantOperatingModelOptions.find((model) => model.id === id)?.id ?? "full_service";
}

const readSettings = (stored: unknown): Fields => {
  const given = toFields(stored);
  // Takes a record that holds the settings under `restaurant`, or the settings themselves.
  return toFields(given.restaurant ?? given);
};

/** Capabilities that have a setting of their own. Guests are served by that one, whatever the capability says. */
const SELF_SWITCHED = ["guestFlow", "loyalty"] as const;

const isSwitchedOn = (settings: Fields, key: (typeof SELF_SWITCHED)[number]): boolean =>
  toFields(settings[key]).enabled === true;

/**
 * Switches off by its own setting what the restaurant no longer uses. It would go on, and nobody would find the setting.
 * Whoever uses it again, or has only looked at another model, has it back as it was.
 */
function followCapabilities(stored: unknown, capabilities: RestaurantCapabilities): OperatingModelPatch {
  const settings = readSettings(stored);
  // Each key gives one [key, value] pair or none, so a setting that needn't change stays out of
  // the patch.
  const changes = SELF_SWITCHED.flatMap((key) => {
    const own = toFields(settings[key]);
    const isOn = own.enabled === true;
    // Copies the other members, because the patch replaces the whole setting: `capacityPerSlot:
    // 12` has to outlast the switch. The mark records that the capability ended it.
    if (isOn && !capabilities[key]) return [[key, { ...own, enabled: false, endedWithCapability: true }]];
    // Only a marked setting comes back. One that was off by itself stays off, though its
    // capability is on.
    const isBack = !isOn && capabilities[key] && own.endedWithCapability === true;
    // Clears the mark: left beside a later `enabled: false`, it would switch the setting on again.
    return isBack ? [[key, { ...own, enabled: true, endedWithCapability: false }]] : [];
  });
  return Object.fromEntries(changes);
}

/**
 * The restaurant's kind, and what it uses. Pass the settings as they are stored: once defaults are filled in, a
 * restaurant that never chose seems to have switched on its orders.
 */
export function resolveRestaurantOperatingModel(stored: unknown): {
  model: RestaurantOperatingModel;
  capabilities: RestaurantCapabilities;
} {
  const settings = readSettings(stored);
  const model = readModel(settings.operatingModel);
  const switches = toFields(settings.capabilities);
  const modes = asArray(settings.supportedServiceModes);
  // Only what is stored as on counts here; false or a missing value leaves the decision to the
  // switch and the preset. With filled-in defaults, `selfOrderingEnabled` would be true for a
  // restaurant that never set it, and would override its switch.
  const isForced: Partial<Record<RestaurantCapability, boolean>> = {
    selfOrdering: settings.selfOrderingEnabled === true,
    delivery: settings.deliveryOrderingEnabled === true || modes.includes("delivery"),
    tableService: modes.includes("table"),
    pickup: modes.includes("pickup"),
    guestFlow: isSwitchedOn(settings, "guestFlow"),
    loyalty: isSwitchedOn(settings, "loyalty"),
  };
  // For a bar with the service modes ["delivery"], delivery is forced on although the preset lacks
  // it, and table service still comes from the preset: a mode that is missing switches nothing
  // off.
  const isOn = (key: RestaurantCapability) => {
    const chosen = switches[key];
    return isForced[key] || (typeof chosen === "boolean" ? chosen : presets[model].includes(key));
  };
  return { model, capabilities: describeCapabilities(isOn) };
}

export type RestaurantServiceMode = "table" | "pickup" | "delivery";

/** The ways to serve. A restaurant with a counter also hands over there what was ordered ahead. */
function listServiceModes(capabilities: RestaurantCapabilities): RestaurantServiceMode[] {
  const { tableService, pickup, counterService, delivery } = capabilities;
  // A quick-service restaurant without pickup still gets ["pickup", "delivery"] because of its
  // counter.
  return [
    ...(tableService ? (["table"] as const) : []),
    ...(pickup || counterService ? (["pickup"] as const) : []),
    ...(delivery ? (["delivery"] as const) : []),
  ];
}

/** Members of the restaurant's settings that say how it works. */
export interface OperatingModelPatch {
  operatingModel?: RestaurantOperatingModel;
  /**
   * Holds every capability, not just the changed one, since it replaces the stored record.
   */
  capabilities?: RestaurantCapabilities;
  supportedServiceModes?: RestaurantServiceMode[];
  selfOrderingEnabled?: boolean;
  deliveryOrderingEnabled?: boolean;
  /**
   * The complete setting with its other members; absent if it stays as it is.
   */
  guestFlow?: Fields;
  loyalty?: Fields;
}

type ModelDefaults = Required<Omit<OperatingModelPatch, (typeof SELF_SWITCHED)[number]>> & OperatingModelPatch;

/** The settings of a restaurant that becomes one of this kind. They replace what was switched by hand. */
export function getOperatingModelDefaults(id: unknown, stored?: unknown): ModelDefaults {
  const operatingModel = readModel(id);
  // Looks at the preset alone; `stored` serves only to end or bring back guest flow and loyalty.
  const capabilities = describeCapabilities((key) => presets[operatingModel].includes(key));
  return {
    operatingModel,
    capabilities,
    supportedServiceModes: listServiceModes(capabilities),
    selfOrderingEnabled: capabilities.selfOrdering,
    deliveryOrderingEnabled: capabilities.delivery,
    ...followCapabilities(stored, capabilities),
  };
}

/**
 * What `listServiceModes` reads. A capability that it starts to use belongs here too, or switching
 * it would leave the stored modes outdated.
 */
const MODE_CAPABILITIES: readonly string[] = ["tableService", "pickup", "delivery", "counterService"];

export function setRestaurantCapability(stored: unknown, key: string, isOn = false): OperatingModelPatch {
  if (!restaurantCapabilityOptions.some((option) => option.key === key)) return {};
  // Starts from the capabilities in force, so what came from the preset is written down as a
  // choice. From then on these booleans outrank the preset, until `getOperatingModelDefaults`
  // replaces them.
  const capabilities = { ...resolveRestaurantOperatingModel(stored).capabilities, [key]: isOn === true };
  // Delivery is forced by two settings, so both change: switched off in quick service, it gives
  // `deliveryOrderingEnabled: false` and the modes ["pickup"]. A condition that is false spreads
  // nothing, which leaves the stored member untouched.
  return {
    capabilities,
    ...(key === "selfOrdering" && { selfOrderingEnabled: isOn === true }),
    ...(key === "delivery" && { deliveryOrderingEnabled: isOn === true }),
    ...(MODE_CAPABILITIES.includes(key) && { supportedServiceModes: listServiceModes(capabilities) }),
    ...followCapabilities(stored, capabilities),
  };
}
