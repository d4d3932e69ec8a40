/*
 * Derives a short job title from a profile's role and permission ids, in English for "en" and in
 * Spanish otherwise. The first check that fits decides, so their order matters.
 */
import type { Language } from "../../core/preferences/language";
import type { TeamProfile } from "../../core/rules/profiles";

/** What somebody does in the restaurant, as their permissions tell it. */
export function getInviteProfileRoleLabel(
  { role, permissions = [] }: Pick<TeamProfile, "role" | "permissions">,
  language: Language = "es",
): string {
  if (role === "master") return "Admin";
  const has = (...ids: string[]) => ids.some((id) => permissions.includes(id));
  const isEnglish = language === "en";
  const prepares = has("restaurant_orders_prepare");
  const handlesTill = has("restaurant_accounts_manage", "restaurant_shifts_manage");
  // Kitchen or till work rules this out: a "sales" profile that creates orders, views tables and
  // manages shifts ends as "Caja", not "Mesero".
  const takesOrders = has("restaurant_orders_create") && has("restaurant_tables_view") && !prepares && !handlesTill;
  if (prepares && handlesTill) return isEnglish ? "Cashier and kitchen" : "Caja y cocina";
  if (prepares) return isEnglish ? "Kitchen" : "Cocina";
  if (role === "seller" || takesOrders) return isEnglish ? "Server" : "Mesero";
  return isEnglish ? "Cashier" : "Caja";
}
