/*
 * Turns a page's id into the entry that a menu shows: name, icon and, in a restaurant, a
 * description. The caller chooses the label table and passes it to describeTab, which looks up the
 * rest by the restaurantMode flag. Texts are kept as pairs of Spanish and English, and translate
 * picks one when the entry is made. Whether a page may be shown is decided elsewhere, as in
 * buildSideMenuItems.
 */
import {
  CalendarClock,
  ChefHat,
  ClipboardList,
  CodeXml,
  HandCoins,
  House,
  LifeBuoy,
  type LucideIcon,
  MessagesSquare,
  Package,
  Settings,
  Ship,
  ShoppingCart,
  Store,
  TrendingUp,
  Truck,
  Users,
  UtensilsCrossed,
  Wallet,
} from "lucide-react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { TeamProfile } from "../../core/rules/profiles";
import { restaurantSections } from "../../restaurant/staff/restaurantSections";
import type { AccessFlags } from "../settings/accessFlags";
import type { NavTab, TabId } from "../settings/tabIds";
import type { PendingWork } from "./pendingWork";

/** What both menus are made from. */
export interface MenuInput {
  flags: AccessFlags;
  store: StoreRecord | null;
  /** The profile in use. */
  profile: TeamProfile | null;
  pending: PendingWork;
  translate: (spanishText: string, englishText: string) => string;
}

/**
 * Not each page needs a name. One without a pair shows its id: with shopLabels, "crm" would read
 * "crm".
 */
type Labels = Partial<Record<TabId, readonly [spanish: string, english: string]>>;

/** Short enough for everywhere. */
export const shopLabels = {
  pos: ["Carrito", "Cart"],
  orders: ["Pedidos", "Orders"],
  customOrders: ["Encargos", "Custom orders"],
  inventory: ["Inventario", "Inventory"],
  suppliers: ["Proveedores", "Suppliers"],
  imports: ["Importaciones", "Imports"],
  finances: ["Finanzas", "Finance"],
  fiados: ["Fiados", "Store credit"],
  internalChat: ["Chats", "Chats"],
  catalog: ["Catálogo", "Catalog"],
  support: ["Soporte", "Support"],
  admin: ["Administración", "Administration"],
  developer: ["Panel desarrollador", "Developer panel"],
} satisfies Labels;

/**
 * The sections' labels come first, so the three entries below win if a section has the same id.
 */
export const restaurantLabels: Labels = {
  ...Object.fromEntries(Object.entries(restaurantSections).map(([id, { label }]) => [id, label])),
  internalChat: ["Equipo", "Team"],
  support: shopLabels.support,
  developer: shopLabels.developer,
};

/**
 * The same sections give the descriptions, so a restaurant page's name and description have one
 * source.
 */
const restaurantDescriptions: Labels = Object.fromEntries(
  Object.entries(restaurantSections).map(([id, { description }]) => [id, description]),
);

/**
 * A full record, unlike the labels: a new TabId doesn't compile until it has an icon here.
 */
const icons: Record<TabId, LucideIcon> = {
  pos: ShoppingCart,
  orders: ClipboardList,
  customOrders: CalendarClock,
  inventory: Package,
  suppliers: Truck,
  imports: Ship,
  finances: Wallet,
  fiados: HandCoins,
  crm: Users,
  catalog: Store,
  internalChat: MessagesSquare,
  support: LifeBuoy,
  trends: TrendingUp,
  admin: Settings,
  developer: CodeXml,
  restaurantHome: House,
};

/**
 * Replaces the general icon in restaurants. Orders get the ChefHat there, while pos isn't listed
 * and keeps its ShoppingCart.
 */
const restaurantIcons: Partial<typeof icons> = { orders: ChefHat, inventory: UtensilsCrossed };

/** A page's entry, with the name and icon that it has in this kind of store. */
export function describeTab(id: TabId, labels: Labels, { flags, translate }: MenuInput): NavTab {
  const [spanish, english] = labels[id] ?? [id, id];
  const icon = (flags.restaurantMode && restaurantIcons[id]) || icons[id];
  // In a shop this is false, and spreading false adds nothing: the entry has no description, and
  // SideMenuItem shows no title unless it is compact.
  const description = flags.restaurantMode && restaurantDescriptions[id];
  return {
    id,
    label: translate(spanish, english),
    icon,
    ...(description && { description: translate(...description) }),
  };
}
