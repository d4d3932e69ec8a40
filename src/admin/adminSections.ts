import { type LucideIcon, Settings } from "lucide-react";

export type AdminSectionId = "store";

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
}

/** What the administration offers, in its order. */
export const adminSections: readonly AdminSection[] = [
  {
    id: "store",
    label: "Configuración de tienda",
    restaurantLabel: "Configurar restaurante",
    icon: Settings,
    isShown: ({ canEditSettings }) => canEditSettings,
  },
];
