import type { StoreRecord } from "../../core/rules/accountRecords";
import { restaurantPilotVersion } from "../../core/rules/restaurantMode";
import { BUSINESS_CAPABILITIES, type BusinessCapability, isBusinessTypeAvailable } from "./businessTypes";

export type BusinessCapabilities = Record<BusinessCapability, boolean>;

const presets: Record<string, readonly BusinessCapability[]> = {
  retail: ["inventory", "catalog", "suppliers"],
  restaurant: ["inventory", "catalog", "suppliers"],
  grocery: ["inventory", "catalog", "suppliers", "weightSales", "credit"],
  warehouse: ["inventory", "catalog", "suppliers", "wholesale", "imports"],
};

/** The parts of Quorvi that only work with an inventory. */
export const inventoryCapabilities: readonly BusinessCapability[] = [
  "catalog",
  "suppliers",
  "weightSales",
  "wholesale",
  "imports",
];

const allCapabilities = Object.values(BUSINESS_CAPABILITIES);

function toCapabilities(isOn: (id: BusinessCapability) => boolean): BusinessCapabilities {
  return Object.fromEntries(allCapabilities.map((id) => [id, isOn(id)])) as BusinessCapabilities;
}

/** Returns the parts of Quorvi that stores of this kind usually need. */
export function getBusinessCapabilityPreset(typeId: unknown = "retail"): BusinessCapabilities {
  const isKnown = typeof typeId === "string" && Object.hasOwn(presets, typeId);
  const preset = presets[isKnown ? typeId : "retail"] ?? [];
  return toCapabilities((id) => preset.includes(id));
}

export function withoutInventory(capabilities: BusinessCapabilities): BusinessCapabilities {
  return toCapabilities((id) => capabilities[id] && id !== "inventory" && !inventoryCapabilities.includes(id));
}

/** The field of the store's record for each part. */
const STORE_FIELDS: Record<BusinessCapability, string> = {
  inventory: "inventoryEnabled",
  catalog: "catalogEnabled",
  suppliers: "suppliersEnabled",
  weightSales: "weightSalesEnabled",
  wholesale: "wholesaleSalesEnabled",
  madeToOrder: "customOrdersEnabled",
  credit: "fiadosEnabled",
  cashier: "cashierMode",
  imports: "importsEnabled",
  internalChat: "internalChatEnabled",
};

/** The parts that stay on for older stores, whose records have no such fields, because they always had them. */
const ON_WITHOUT_SWITCH: readonly BusinessCapability[] = [
  "inventory",
  "catalog",
  "suppliers",
  "weightSales",
  "wholesale",
  "madeToOrder",
];

export function resolveBusinessCapabilities(
  store: Partial<StoreRecord>,
  { usePresetWhenMissing = false } = {},
): BusinessCapabilities {
  const preset = getBusinessCapabilityPreset(store.businessType);
  const capabilities = toCapabilities((id) => {
    const isHidden = id === "madeToOrder" && store.customOrdersModuleHidden === true;
    const stored = store[STORE_FIELDS[id]];
    if (isHidden) return false;
    if (typeof stored === "boolean") return stored;
    return usePresetWhenMissing ? preset[id] : ON_WITHOUT_SWITCH.includes(id);
  });
  return capabilities.inventory ? capabilities : withoutInventory(capabilities);
}

function toBusinessCapabilityFields(capabilities: BusinessCapabilities): Record<string, boolean> {
  const effective = capabilities.inventory ? capabilities : withoutInventory(capabilities);
  const fields = allCapabilities.map((id) => [STORE_FIELDS[id], effective[id]]);
  return { ...Object.fromEntries(fields), customOrdersModuleHidden: !effective.madeToOrder };
}

/** Fields that aren't changed when a store becomes a restaurant, since restaurants don't see their switches. */
const RESTAURANT_KEEPS = [
  "weightSalesEnabled",
  "wholesaleSalesEnabled",
  "customOrdersEnabled",
  "customOrdersModuleHidden",
  "fiadosEnabled",
  "importsEnabled",
];

interface BusinessProfile {
  businessType: string;
  capabilities: BusinessCapabilities;
  store: Partial<StoreRecord>;
}

/** Returns the changes to a store's record for its owner's answers about the business. */
export function buildBusinessProfilePatch({
  businessType,
  capabilities,
  store,
}: BusinessProfile): Partial<StoreRecord> {
  if (!isBusinessTypeAvailable(businessType)) throw new Error("Selecciona un tipo de negocio disponible.");
  const isRestaurant = businessType === "restaurant";
  const fields = Object.entries(toBusinessCapabilityFields(capabilities)).filter(
    ([name]) => !isRestaurant || !RESTAURANT_KEEPS.includes(name),
  );
  return {
    businessType,
    ...Object.fromEntries(fields),
    businessOnboardingVersion: 1,
    businessOnboardingCompleted: true,
    ...(isRestaurant && { restaurant: buildRestaurantMember(store) }),
  };
}

function buildRestaurantMember({ businessType, restaurant }: Partial<StoreRecord>): Record<string, unknown> {
  const present = (restaurant ?? {}) as Record<string, unknown>;
  const wasRestaurant = businessType === "restaurant" && present.enabled === true;
  const wasPilot = wasRestaurant && present.pilotVersion === restaurantPilotVersion;
  const keep = (name: string, isAllowed = true) => isAllowed && present[name] === true;
  return {
    ...present,
    pilotEligible: true,
    enabled: true,
    pilotVersion: restaurantPilotVersion,
    transactionalOrderingReady: keep("transactionalOrderingReady", wasPilot),
    authoritativeDeliveryQuotesReady: keep("authoritativeDeliveryQuotesReady", wasPilot),
    advancedOperationsReady: keep("advancedOperationsReady", wasPilot),
    advancedOperationsEnabled: !wasRestaurant || keep("advancedOperationsEnabled"),
    manualRefreshOnly: true,
    categoriesFirst: true,
    // On by default, since the tables of a restaurant have codes for ordering. It can be switched off, so that guests
    // only read the menu.
    selfOrderingEnabled: present.selfOrderingEnabled !== false,
    deliveryOrderingEnabled: keep("deliveryOrderingEnabled"),
  };
}

/** Returns true for new stores whose owner hasn't answered yet. Older stores are never asked. */
export function needsBusinessOnboarding(store: Partial<StoreRecord> | null | undefined): boolean {
  return store?.businessOnboardingVersion === 1 && store.businessOnboardingCompleted !== true;
}
