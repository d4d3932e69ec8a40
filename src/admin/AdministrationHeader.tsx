import { CloudUpload, type LucideIcon, Settings } from "lucide-react";
import type { RefObject } from "react";
import { CompactDesktopBackButton } from "../ui/controls/CompactDesktopBackButton";
import { PageHead } from "../ui/PageHead";
import { type AdminAccess, type AdminSectionId, listAdminSections } from "./adminSections";

interface AdministrationHeaderProps {
  restaurantMode: boolean;
  access: AdminAccess;
  /** True while the settings lie over it. */
  isCovered: boolean;
  /** True while there are unsaved settings. They are still there when the person opens the settings again. */
  hasUnsavedSettings: boolean;
  sectionsRef: RefObject<HTMLDivElement | null>;
  onSectionSelect: (id: AdminSectionId) => void;
  onBack: () => void;
  /**
   * Opens the shell's window with the changes that this device hasn't sent to the cloud yet. It works over any page.
   */
  onOpenLocalSyncCenter: () => void;
}

export function AdministrationHeader(props: AdministrationHeaderProps) {
  const { restaurantMode, access, isCovered, hasUnsavedSettings, sectionsRef } = props;
  const { onSectionSelect, onBack, onOpenLocalSyncCenter } = props;
  return (
    <>
      <PageHead
        // Whoever leaves the settings comes to this page as to a new one.
        key={String(isCovered)}
        icon={Settings}
        title={restaurantMode ? "Administración del restaurante" : "Administración general"}
        back={<CompactDesktopBackButton label="Salir de administración" onClick={onBack} />}
      />
      <div ref={sectionsRef} data-quorvi-admin-sections="true" className="grid gap-2 sm:grid-cols-2 lg:grid-cols-3">
        {listAdminSections(access, restaurantMode).map(({ id, label, restaurantLabel, icon }) => (
          <AdminSectionButton
            key={id}
            icon={icon}
            label={(restaurantMode && restaurantLabel) || label}
            note={id === "store" && hasUnsavedSettings ? "Hay cambios pendientes por guardar." : undefined}
            onClick={() => onSectionSelect(id)}
          />
        ))}
        {access.canAdminister && (
          <AdminSectionButton icon={CloudUpload} label="Sincronización local" onClick={onOpenLocalSyncCenter} />
        )}
      </div>
    </>
  );
}

interface AdminSectionButtonProps {
  icon: LucideIcon;
  label: string;
  note?: string;
  onClick: () => void;
}

function AdminSectionButton({ icon: Icon, label, note, onClick }: AdminSectionButtonProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex min-h-14 items-center gap-3 rounded-card border border-line bg-surface px-4 py-3 text-left font-medium hover:border-muted"
    >
      <Icon size={20} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
      <span>
        {label}
        {note && <span className="block font-normal text-small text-warn">{note}</span>}
      </span>
    </button>
  );
}
