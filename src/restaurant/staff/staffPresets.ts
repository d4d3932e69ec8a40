/*
 * Ties the jobs of a restaurant to the role and permissions of a profile, in both directions.
 * Assigning a job looks up its preset and keeps the permissions that are available to give;
 * showing a profile works the job out again from role and permissions, since the access handed out
 * doesn't carry the preset's id. The two directions have to agree, so changing a preset's
 * permissions may call for a change in the detection.
 */
import type { Language } from "../../core/preferences/language";
import { hasPermissionInList, type PermissionId } from "../../core/rules/permissions";
import { getTeamProfileRoleLabel, type ProfileRole } from "../../core/rules/profiles";

interface StaffPreset {
  id: string;
  label: string;
  englishLabel: string;
  description: string;
  englishDescription: string;
  /**
   * Seller and master each belong to one preset, so the role alone identifies it; three presets
   * share sales and are told apart by their permissions.
   */
  role: ProfileRole;
  permissions: readonly PermissionId[];
}

/**
 * Both lists hold restaurant_orders_view, so the combined preset passes them through a Set: two
 * and five entries make six.
 */
const COOKING: PermissionId[] = ["restaurant_orders_view", "restaurant_orders_prepare"];
const CHARGING: PermissionId[] = [
  "restaurant_orders_view",
  "restaurant_accounts_manage",
  "restaurant_shifts_manage",
  "restaurant_orders_dispatch",
  "finances",
];

/** The jobs in a restaurant, and what each takes. An administrator gets all that there is to give. */
export const restaurantStaffPresets = [
  {
    id: "waiter",
    label: "Mesero",
    englishLabel: "Server",
    description: "Toma comandas, consulta sus mesas y entrega pedidos listos.",
    englishDescription: "Takes orders, checks assigned tables, and serves completed orders.",
    role: "seller",
    permissions: ["restaurant_orders_create", "restaurant_orders_serve", "restaurant_tables_view"],
  },
  {
    id: "cashier",
    label: "Caja",
    englishLabel: "Cashier",
    description: "Gestiona cuentas, cobros, jornadas y despachos de domicilios.",
    englishDescription: "Manages bills, payments, shifts, and delivery dispatch.",
    role: "sales",
    permissions: CHARGING,
  },
  {
    id: "kitchen",
    label: "Cocina",
    englishLabel: "Kitchen",
    description: "Consulta las comandas y actualiza su preparación en cocina.",
    englishDescription: "Views kitchen tickets and updates preparation status.",
    role: "sales",
    permissions: COOKING,
  },
  {
    id: "cashier_kitchen",
    label: "Caja + cocina",
    englishLabel: "Cashier + kitchen",
    description: "Gestiona cuentas y preparación desde un mismo acceso operativo.",
    englishDescription: "Manages payments and kitchen preparation from one account.",
    role: "sales",
    permissions: [...new Set([...COOKING, ...CHARGING])],
  },
  {
    id: "admin",
    label: "Administrador",
    englishLabel: "Administrator",
    description: "Configura el restaurante, el equipo y toda la operación.",
    englishDescription: "Configures the restaurant, team access, and all operations.",
    role: "master",
    permissions: [],
  },
] as const satisfies readonly StaffPreset[];

type StaffPresetId = (typeof restaurantStaffPresets)[number]["id"];

export function findRestaurantStaffPreset(id: string): StaffPreset | undefined {
  return restaurantStaffPresets.find((preset) => preset.id === id);
}

/**
 * Nothing is assumed about either value: a role that isn't exactly one of the strings compared
 * below counts as no job.
 */
interface StaffMember {
  role?: unknown;
  permissions?: unknown;
}

/** The job that a profile does, as its permissions tell it. */
export function detectRestaurantStaffPreset({ role, permissions }: StaffMember): StaffPresetId | "" {
  if (role === "master") return "admin";
  if (role === "seller") return "waiter";
  if (role !== "sales") return "";
  const has = (id: PermissionId) => hasPermissionInList(permissions, id);
  const charges = has("restaurant_accounts_manage") || has("restaurant_shifts_manage");
  // Preparing sets the kitchen apart, so a sales profile without it counts as cashier, even with
  // no permissions at all.
  if (!has("restaurant_orders_prepare")) return "cashier";
  // Viewing and preparing alone give "kitchen"; with restaurant_shifts_manage added the answer is
  // "cashier_kitchen".
  return charges ? "cashier_kitchen" : "kitchen";
}

/** The permissions for a job, as far as the person who assigns it may give them. */
export function resolveRestaurantStaffPresetAccess(
  id: string,
  availablePermissions: readonly string[],
): { role: ProfileRole; permissions: string[] } {
  // An unknown id gets the entry at index 1, the cashier, so the order of the presets matters
  // here.
  const { role, permissions } = findRestaurantStaffPreset(id) ?? restaurantStaffPresets[1];
  // The admin preset lists no permissions of its own; its role is what lets everything available
  // through.
  const isGiven = (permission: string) => role === "master" || permissions.some((given) => given === permission);
  // Filtering what is available, rather than copying the preset, keeps a job from granting more
  // than that. The result follows the order of the available list.
  return { role, permissions: availablePermissions.filter(isGiven) };
}

export function getRestaurantProfileRoleLabel(profile: StaffMember, language: Language = "es"): string {
  const preset = findRestaurantStaffPreset(detectRestaurantStaffPreset(profile));
  // The empty id that detection gives for other roles matches no preset, so they get the general
  // team label.
  if (!preset) return getTeamProfileRoleLabel(profile.role, true, language);
  return language === "en" ? preset.englishLabel : preset.label;
}
