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
  /** The label for restaurants, when it differs. */
  restaurantLabel?: string;
  /** True for sections that restaurants don't need. */
  isForShopsOnly?: boolean;
  icon: LucideIcon;
  isShown: (access: AdminAccess) => boolean;
}

/** What the current profile may do here. */
export interface AdminAccess {
  /** False for people who only come for the sales channels. */
  canAdminister: boolean;
  canEditSettings: boolean;
  canManageStores: boolean;
  canViewSalesChannels: boolean;
  /** True for the few stores that test electronic invoices. */
  canTestInvoices: boolean;
  /** True when the device is signed in with the account that owns the store. */
  isAccountOwner: boolean;
}

/** The sections of the administration, in the order of the list. */
const adminSections: readonly AdminSection[] = [
  {
    id: "security",
    label: "Seguridad de la cuenta",
    icon: ShieldCheck,
    // Hidden from people who only approve discounts here, because they could lock the owner out of the account.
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
  /** The store's settings, including changes that aren't saved yet. */
  settings: StoreSettingsForm;
  restaurantMode: boolean;
  onClose: () => void;
}

export interface SalesChannelsWindowProps extends AdminWindowProps {
  /**
   * The id of the channel that is shown. The list of channels is shown when it is empty, or when the store doesn't have
   * that channel.
   */
  channelId: string;
  onChannelChange: (id: string) => void;
  /** Opens the channel's feed in the catalog's settings. Missing for people who may not change them. */
  onOpenFeedSettings?: (channelId: string) => void;
}

/**
 * The sections that open as a window over the list. The store's settings aren't among them, since they are a page of
 * their own that protects unsaved changes.
 */
export interface AdminWindows
  extends Record<Exclude<AdminSectionId, "store" | "marketplaces">, ComponentType<AdminWindowProps>> {
  marketplaces: ComponentType<SalesChannelsWindowProps>;
}
