import {
  ArchiveRestore,
  Building2,
  History,
  type LucideIcon,
  ReceiptText,
  Settings,
  ShieldCheck,
  Stamp,
  Store,
  Users,
} from "lucide-react";
import type { ComponentType } from "react";
import type { StoreSettingsForm } from "./settings/storeSettingsForm";

export type AdminSectionId =
  | "security"
  | "store"
  | "invoicePilot"
  | "profiles"
  | "marketplaces"
  | "authorizations"
  | "authHistory"
  | "recoveryBackup"
  | "cleanup";

interface AdminSection {
  id: AdminSectionId;
  label: string;
  /** Where restaurants call it something else. */
  restaurantLabel?: string;
  /** Restaurants have no use for it. */
  isForShopsOnly?: boolean;
  icon: LucideIcon;
  isShown: (access: AdminAccess) => boolean;
}

/** What the profile in use may do here. */
export interface AdminAccess {
  /** Whoever comes for the sales channels alone may not. */
  canAdminister: boolean;
  canEditSettings: boolean;
  canManageStores: boolean;
  canViewSalesChannels: boolean;
  /** The store is one of the few that try out electronic invoices. */
  canTestInvoices: boolean;
  /** The device is signed in with the account that owns the store. */
  isAccountOwner: boolean;
}

/** What the administration offers, in its order. */
const adminSections: readonly AdminSection[] = [
  {
    id: "security",
    label: "Seguridad de la cuenta",
    icon: ShieldCheck,
    // Whoever only approves discounts here could lock the owner out of the account.
    isShown: ({ canManageStores, isAccountOwner }) => canManageStores && isAccountOwner,
  },
  {
    id: "store",
    label: "Configuración de tienda",
    restaurantLabel: "Configurar restaurante",
    icon: Settings,
    isShown: ({ canEditSettings }) => canEditSettings,
  },
  {
    id: "invoicePilot",
    label: "PRUEBAS FACTURA ELECTRONICA",
    icon: ReceiptText,
    isShown: ({ canTestInvoices }) => canTestInvoices,
  },
  {
    id: "profiles",
    label: "Gestión de perfiles",
    restaurantLabel: "Equipo y permisos",
    icon: Users,
    isShown: ({ canAdminister }) => canAdminister,
  },
  {
    id: "marketplaces",
    label: "Canales de venta",
    isForShopsOnly: true,
    icon: Store,
    isShown: ({ canViewSalesChannels }) => canViewSalesChannels,
  },
  {
    id: "authorizations",
    label: "Autorizaciones administrativas",
    restaurantLabel: "Autorizaciones operativas",
    icon: Stamp,
    isShown: ({ canAdminister }) => canAdminister,
  },
  {
    id: "authHistory",
    label: "Historial de autorizaciones",
    icon: History,
    isShown: ({ canAdminister }) => canAdminister,
  },
  {
    id: "cleanup",
    label: "Tiendas y limpieza",
    restaurantLabel: "Sedes y datos",
    icon: Building2,
    isShown: ({ canManageStores }) => canManageStores,
  },
  {
    id: "recoveryBackup",
    label: "Recuperación y backup",
    restaurantLabel: "Recuperación y respaldo",
    icon: ArchiveRestore,
    isShown: ({ canAdminister }) => canAdminister,
  },
];

export function listAdminSections(access: AdminAccess, restaurantMode: boolean): AdminSection[] {
  return adminSections.filter(({ isShown, isForShopsOnly }) => isShown(access) && !(isForShopsOnly && restaurantMode));
}

export interface AdminWindowProps {
  /** The store's settings with what was changed and not saved yet: it counts here at once. */
  settings: StoreSettingsForm;
  restaurantMode: boolean;
  onClose: () => void;
}

export interface SalesChannelsWindowProps extends AdminWindowProps {
  /** The channel in sight; empty for the list of them all. One that this store doesn't have shows the list too. */
  channelId: string;
  onChannelChange: (id: string) => void;
  /** Leaves for the catalog's settings, where the feed of a channel stands. Missing for whoever may not change them. */
  onOpenFeedSettings?: (channelId: string) => void;
}

/** The sections that open as a window over the list. The settings are a page of their own, which guards its changes. */
export interface AdminWindows
  extends Record<Exclude<AdminSectionId, "store" | "marketplaces">, ComponentType<AdminWindowProps>> {
  marketplaces: ComponentType<SalesChannelsWindowProps>;
}
