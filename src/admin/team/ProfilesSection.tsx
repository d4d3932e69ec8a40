import type { ComponentProps } from "react";
import { AdminWindow } from "../AdminWindow";
import type { AdminWindowProps } from "../adminSections";
import { DeviceAccessPanel } from "../deviceAccess/DeviceAccessPanel";

type ProfilesSectionProps = AdminWindowProps & ComponentProps<typeof DeviceAccessPanel>;

/** Who works in the store, and on which devices. */
export function ProfilesSection({ restaurantMode, onClose, ...access }: ProfilesSectionProps) {
  return (
    <AdminWindow id="profiles" title={restaurantMode ? "Equipo y accesos" : "Gestión de perfiles"} onClose={onClose}>
      <DeviceAccessPanel {...access} />
    </AdminWindow>
  );
}
