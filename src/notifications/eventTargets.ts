import { hasProfilePermission, restaurantOperationPermissions } from "../core/rules/permissions";
import type { TeamProfile } from "../core/rules/profiles";

/** The permissions that decide who receives a notice. One of them is enough. */
const LISTENING_PERMISSIONS = {
  administrators: ["settings_manage", "profiles_manage", "discounts_approve"],
  discountApprovers: ["discounts_approve"],
  // "inventory" is the short name in profiles of older versions.
  inventory: ["inventory_edit", "inventory"],
  orders: ["orders", "orders_cancel"],
  // The permissions of everybody who cooks, charges or sends off what guests order.
  restaurantOperation: ["orders", ...restaurantOperationPermissions],
  shipping: ["envios99_wallet", "orders", "orders_cancel"],
} satisfies Record<string, readonly string[]>;

export type Listeners = keyof typeof LISTENING_PERMISSIONS;

/**
 * Returns the ids of the profiles that receive the notice. Sellers are left out, because they can't open these pages,
 * whatever permissions their profile lists.
 */
export function listEventTargets(team: readonly TeamProfile[], listeners: Listeners): string[] {
  const looksAfterIt = (profile: TeamProfile) =>
    profile.role !== "seller" && LISTENING_PERMISSIONS[listeners].some((id) => hasProfilePermission(profile, id));
  return team.filter((profile) => profile.role === "master" || looksAfterIt(profile)).map(({ id }) => id);
}

/** Returns the ids of the profiles that can answer a request for an approval. */
export const listApprovers = (team: readonly TeamProfile[], eventType: string): string[] =>
  listEventTargets(team, eventType === "discount_authorization_requested" ? "discountApprovers" : "administrators");

/** A notice that something happened to an order, for the other people of the store who manage orders. */
export interface OrderNotice {
  eventType: string;
  orderId: string;
  status?: string;
  /** Identifies what happened, so that it isn't reported twice. */
  dedupeKey?: string;
}
