/** What guests are told of a dish besides its name, photo and price. */
export interface RestaurantMenuData {
  modifierMinimum: number;
  modifierMaximum: number;
  dietaryTags: string[];
  allergens: string[];
  comboItems: ComboItem[];
  prepMinutes: number;
  /** Empty where the dish has its usual price. */
  channelPrices: Record<ServiceChannel, unknown>;
  schedulePrices: SchedulePrice[];
  /** Why it can't be ordered; empty while it can. */
  availabilityReason: string;
  /** The time zone in which the schedule counts. */
  timeZone: string;
}

/** A dish that is served with others, under one name and for one price. */
export interface ComboItem {
  productId: string;
  quantity: number;
  label: string;
}

/** A price for some hours, such as the happy hour's. */
export interface SchedulePrice {
  id: string;
  label: string;
  badge: string;
  kind: "happy_hour" | "promotion";
  priority: number;
  enabled: boolean;
  /** Days as "2026-03-01"; empty for no limit. */
  startsOn: string;
  endsOn: string;
  /** 0 is Sunday. Empty for all. */
  days: number[];
  start: string;
  end: string;
  /** Empty for all. */
  channels: string[];
  price: number;
}

export const restaurantPriceChannels = [
  { value: "table", label: "A mesa" },
  { value: "pickup", label: "Recoger" },
  { value: "delivery", label: "Domicilio" },
  { value: "counter", label: "Caja" },
] as const;

/** How a guest gets what they order: each way may have its own prices. */
export type ServiceChannel = (typeof restaurantPriceChannels)[number]["value"];

export const restaurantDietaryTags = [
  { value: "vegetarian", label: "Vegetariano" },
  { value: "vegan", label: "Vegano" },
  { value: "gluten_free", label: "Sin gluten" },
  { value: "lactose_free", label: "Sin lactosa" },
  { value: "spicy", label: "Picante" },
  { value: "halal", label: "Halal" },
  { value: "kosher", label: "Kosher" },
] as const;
