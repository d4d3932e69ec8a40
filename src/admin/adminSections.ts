import { ArchiveRestore, Building2, History, type LucideIcon, Settings, ShieldCheck, Stamp, Users } from "lucide-react";
import type { ComponentType } from "react";
import type { StoreSettingsForm } from "./settings/storeSettingsForm";

export type AdminSectionId =
  "security" | "store" | "profiles" | "authorizations" | "authHistory" | "recoveryBackup" | "cleanup";

interface AdminSection {
  id: AdminSectionId;
  label: string;
  /** Where restaurants call it something else. */
  restaurantLabel?: string;
  icon: LucideIcon;
  isShown: (access: AdminAccess) => boolean;
}

/** What the profile in use may do here. */
export interface AdminAccess {
  canEditSettings: boolean;
  canManageStores: boolean;
  /** The device is signed in with the account that owns the store. */
  isAccountOwner: boolean;
}

/** What the administration offers, in its order. */
export const adminSections: readonly AdminSection[] = [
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
    id: "profiles",
    label: "Gestión de perfiles",
    restaurantLabel: "Equipo y permisos",
    icon: Users,
    isShown: () => true,
  },
  {
    id: "authorizations",
    label: "Autorizaciones administrativas",
    restaurantLabel: "Autorizaciones operativas",
    icon: Stamp,
    isShown: () => true,
  },
  { id: "authHistory", label: "Historial de autorizaciones", icon: History, isShown: () => true },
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
    isShown: () => true,
  },
];

export interface AdminWindowProps {
  /** The store's settings with what was changed and not saved yet: it counts here at once. */
  settings: StoreSettingsForm;
  restaurantMode: boolean;
  onClose: () => void;
}

/** The sections that open as a window over the list. The settings are a page of their own, which guards its changes. */
export type AdminWindows = Record<Exclude<AdminSectionId, "store">, ComponentType<AdminWindowProps>>;
