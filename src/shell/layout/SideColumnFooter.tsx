/*
 * Draws the foot of the side menu: the administration entry, the profile in use, a row of small
 * buttons and a line about where the data comes from. The flags decide which of these appear, and
 * `compact` reduces them to icons or leaves them out. Buttons that lead elsewhere change a shared
 * store and then close the mobile menu, so that the target isn't hidden behind it; only the list
 * of notices is opened by state kept here.
 */
import { Bell, CloudUpload, LifeBuoy, LogOut, type LucideIcon, Moon, Sun } from "lucide-react";
import { useId, useState } from "react";
import { ProfileAvatar } from "../../admin/team/ProfileAvatar";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import {
  canExitCurrentProfile,
  getProfileDisplayName,
  getProfileRoleLabel,
  getTeamProfileRoleLabel,
  type ProfileRole,
} from "../../core/rules/profiles";
import { getRestaurantProfileRoleLabel } from "../../restaurant/staff/staffPresets";
import { chooseProfileAgain, exitCurrentProfile } from "../actions/device";
import { openTab } from "../actions/selectTab";
import { useUnreadChats } from "../notifications/unreadChats";
import { setNightModeEnabled } from "../services/appearance";
import type { NavTab } from "../settings/tabIds";
import { useDeviceAppearance } from "../state/appearance";
import { useIsValidatedInvitedDevice } from "../state/cloudSession";
import { useCollections } from "../state/collections";
import { setIsMobileMenuOpen } from "../state/navigation";
import { useSession } from "../state/session";
import { openSyncCenter } from "../sync/syncCenter";
import { UpdateAppButton } from "../updates/UpdateAppButton";
import { MenuBadge } from "./menu/MenuBadge";
import { SideMenuItem } from "./menu/SideMenuItem";
import { NoticesDialog } from "./NoticesDialog";
import type { MenuInput } from "./tabEntries";

interface FooterProps extends Pick<MenuInput, "flags" | "store" | "profile"> {
  compact: boolean;
  /**
   * When undefined the whole first row is left out, and the night mode switch with it.
   */
  adminMenuItem: NavTab | undefined;
}

export function SideColumnFooter({ compact, adminMenuItem, flags, store, profile }: FooterProps) {
  const { translate } = useQuorviLanguage();
  // The dialog is drawn by the footer itself, so local state is enough, and opening it leaves the
  // menu as it is.
  const [areNoticesOpen, setAreNoticesOpen] = useState(false);
  // Closing the menu changes nothing where it stands beside the page; it matters where it lies
  // over it.
  const openSupport = () => {
    openTab("support");
    setIsMobileMenuOpen(false);
  };
  // Called on a line of its own: placed after the `||` below, the hook would be skipped for
  // whoever manages the store, and React needs the same hooks at every draw.
  const isInvitedDevice = useIsValidatedInvitedDevice();
  // Other profiles don't get the button at all.
  const maySeePending = flags.canManageStoreSettings || isInvitedDevice;
  const openPending = () => {
    openSyncCenter();
    setIsMobileMenuOpen(false);
  };
  return (
    <footer
      data-quorvi-app-sidebar-footer="true"
      className="flex flex-col gap-2 border-line border-t p-2 pb-[max(0.5rem,var(--quorvi-mobile-safe-bottom))]"
    >
      {adminMenuItem && (
        <div className="flex flex-wrap items-center">
          <div className="min-w-0 grow">
            <SideMenuItem item={adminMenuItem} compact={compact} />
          </div>
          {!compact && <NightModeSwitch />}
        </div>
      )}
      {profile && <ProfileRow compact={compact} flags={flags} store={store} profile={profile} />}
      <div className={`flex gap-2 ${compact ? "flex-col" : "flex-wrap"}`}>
        <SmallButton
          icon={LifeBuoy}
          label={translate("Soporte", "Support")}
          compact={compact}
          count={useUnreadChats().support}
          onClick={openSupport}
        />
        <SmallButton
          icon={Bell}
          label={translate("Notificaciones", "Notifications")}
          compact={compact}
          onClick={() => setAreNoticesOpen(true)}
        />
        {maySeePending && (
          <SmallButton
            icon={CloudUpload}
            label={translate("Sincronizar", "Sync")}
            compact={compact}
            onClick={openPending}
          />
        )}
        <UpdateAppButton compact={compact} />
      </div>
      {!compact && <DeviceDataLine />}
      <NoticesDialog isOpen={areNoticesOpen} onClose={() => setAreNoticesOpen(false)} />
    </footer>
  );
}

/**
 * Keeps no state of its own: a press writes the opposite of the current value, and the device's
 * appearance then draws the switch again.
 */
function NightModeSwitch() {
  const { nightModeEnabled: isNight } = useDeviceAppearance();
  // Icon and title show the mode that is on, the spoken label the one a press leads to: at night
  // there is a moon, and the label offers the day.
  const Icon = isNight ? Moon : Sun;
  return (
    <button
      type="button"
      aria-pressed={isNight}
      aria-label={isNight ? "Cambiar a modo dia" : "Cambiar a modo noche"}
      title={isNight ? "Modo noche activo" : "Modo dia activo"}
      onClick={() => setNightModeEnabled(!isNight)}
      className="grid h-11 w-16 shrink-0 place-items-center"
    >
      <span className="flex h-7 w-13 items-center rounded-full border border-line bg-surface-2 p-0.5">
        <span
          className={`grid size-6 place-items-center rounded-full bg-ink text-app transition-transform duration-150 motion-reduce:transition-none ${isNight ? "translate-x-5.5" : ""}`}
        >
          <Icon size={14} aria-hidden />
        </span>
      </span>
    </button>
  );
}

/**
 * The footer draws this row only when there is a profile, so the type rules out null and nothing
 * below has to check for it.
 */
interface ProfileRowProps extends Omit<FooterProps, "adminMenuItem" | "profile"> {
  profile: NonNullable<FooterProps["profile"]>;
}

/** The profile in use. A press on it opens the choice of profiles. */
function ProfileRow({ compact, flags, store, profile }: ProfileRowProps) {
  const { language, translate } = useQuorviLanguage();
  // Decided from the profiles as they are now, so the wording of the exit button changes when the
  // list does.
  const canExit = useCollections(({ profiles }) => canExitCurrentProfile({ currentProfile: profile, profiles }));
  // Used only outside restaurant mode. A restaurant takes its label from the profile itself, which
  // is how a cook can be named differently from a cashier with the same role.
  const role = getRoleAtWork(flags);
  const changeLabel = translate("Cambiar perfil operativo", "Switch active profile");
  // Only the wording differs: the press calls `exitCurrentProfile` in all three cases. Being able
  // to leave the profile comes first, so the restaurant's wording appears only when that isn't
  // possible.
  const exitLabel = canExit
    ? translate("Salir del perfil actual", "Exit current profile")
    : flags.restaurantMode
      ? translate("Cerrar sesión del restaurante", "Sign out of restaurant")
      : translate("Desconectar tienda", "Disconnect store");
  return (
    <div className="flex items-center gap-1">
      <button
        type="button"
        title={changeLabel}
        onClick={() => chooseProfileAgain(profile)}
        className={`flex min-h-11 min-w-0 flex-1 items-center gap-3 rounded-control px-1 text-left hover:bg-surface-2 ${compact ? "justify-center" : ""}`}
      >
        <ProfileAvatar profile={profile} className={compact ? "size-8" : "size-9"} />
        {!compact && (
          <span className="min-w-0">
            <span className="block truncate font-semibold">{getProfileDisplayName(profile)}</span>
            <span className="block truncate text-caption text-muted">
              {flags.restaurantMode
                ? getRestaurantProfileRoleLabel(profile, language)
                : translate(getProfileRoleLabel(role, store), getTeamProfileRoleLabel(role, false, "en"))}
            </span>
          </span>
        )}
      </button>
      {!compact && (
        <button
          type="button"
          aria-label={exitLabel}
          title={exitLabel}
          onClick={exitCurrentProfile}
          className="grid size-11 shrink-0 place-items-center rounded-control text-bad hover:bg-bad-ground"
        >
          <LogOut size={19} strokeWidth={1.8} aria-hidden />
        </button>
      )}
    </div>
  );
}

/** An administrator is whoever may do all that one does, whatever the profile's own role says. */
function getRoleAtWork({ sellerMode, isMatrixAdmin }: MenuInput["flags"]): ProfileRole {
  // Seller mode is asked first and wins even if the administrator flag is set as well. With
  // neither flag the result is "sales", so a profile stored as "master" whose rights are limited
  // is shown as a cashier.
  if (sellerMode) return "seller";
  return isMatrixAdmin ? "master" : "sales";
}

interface SmallButtonProps {
  /**
   * Taken as a component, not as an element, so that the button sets its size and stroke alike for
   * all icons.
   */
  icon: LucideIcon;
  label: string;
  compact: boolean;
  /** How many things wait there. */
  count?: number;
  onClick: () => void;
}

/**
 * Without a count the button counts as having nothing waiting and gets no description. In compact
 * form the label is hidden from sight only, so screen readers still find the button's name.
 */
function SmallButton({ icon: Icon, label, compact, count = 0, onClick }: SmallButtonProps) {
  // Several of these buttons stand on the page at once, so each needs its own id for its badge.
  const badgeId = useId();
  return (
    <button
      type="button"
      title={label}
      aria-describedby={count > 0 ? badgeId : undefined}
      onClick={onClick}
      className="relative flex min-h-10 min-w-0 grow items-center justify-center gap-1.5 rounded-control border border-line px-1.5 text-small hover:border-ink pointer-coarse:min-h-11"
    >
      <Icon size={17} strokeWidth={1.8} aria-hidden className="shrink-0" />
      <span className={compact ? "sr-only" : ""}>{label}</span>
      <MenuBadge id={badgeId} count={count} className="absolute -top-1.5 -right-1.5" />
    </button>
  );
}

/** Shown only while the store was opened from the device's memory. */
function DeviceDataLine() {
  // Draws nothing when the device is offline or when the source doesn't begin with "local".
  const { translate } = useQuorviLanguage();
  const isOnline = useSession((session) => session.isOnline);
  const { source, syncing, lastSyncedAt } = useSession(({ localBootStatus }) => localBootStatus);
  if (!isOnline || !source.startsWith("local")) return null;
  // Running work wins over an earlier success: while syncing, the line says so even if
  // `lastSyncedAt` is set. With neither, the sentence stands without an ending, since React draws
  // nothing for null or an empty string.
  const state = syncing
    ? translate(" · sincronizando", " · syncing")
    : lastSyncedAt && translate(" · actualizado", " · up to date");
  return (
    <p className="text-center text-caption text-muted">
      {translate("Datos de este dispositivo", "Data from this device")}
      {state}
    </p>
  );
}
