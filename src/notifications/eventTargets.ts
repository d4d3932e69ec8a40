import { hasProfilePermission, restaurantOperationPermissions } from "../core/rules/permissions";
import type { TeamProfile } from "../core/rules/profiles";

/** Whom a store tells of something, by what they look after: one of the permissions is enough. */
const LISTENING_PERMISSIONS = {
  administrators: ["settings_manage", "profiles_manage", "discounts_approve"],
  discountApprovers: ["discounts_approve"],
  // Profiles from older versions hold the short name.
  inventory: ["inventory_edit", "inventory"],
  orders: ["orders", "orders_cancel"],
  // Whoever cooks, charges or sends off what guests order.
  restaurantOperation: ["orders", ...restaurantOperationPermissions],
  shipping: ["envios99_wallet", "orders", "orders_cancel"],
} satisfies Record<string, readonly string[]>;

export type Listeners = keyof typeof LISTENING_PERMISSIONS;

/** The profiles that hear of it. Sellers can open none of these pages, whatever their profile lists. */
export function listEventTargets(team: readonly TeamProfile[], listeners: Listeners): string[] {
  const looksAfterIt = (profile: TeamProfile) =>
    profile.role !== "seller" && LISTENING_PERMISSIONS[listeners].some((id) => hasProfilePermission(profile, id));
  return team.filter((profile) => profile.role === "master" || looksAfterIt(profile)).map(({ id }) => id);
}

/** Something happened to an order that others in the store look after. */
export interface OrderNotice {
  eventType: string;
  orderId: string;
  status?: string;
  /** The same for the same happening, however often it is told. */
  dedupeKey?: string;
}
