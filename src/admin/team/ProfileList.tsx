import { Pencil, Trash2 } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { formatMoney } from "../../core/rules/money";
import { getProfileDisplayName, getProfileRoleLabel, type TeamProfile } from "../../core/rules/profiles";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { getRestaurantProfileRoleLabel } from "../../restaurant/staff/staffPresets";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { EmptyPlace } from "../../ui/EmptyPlace";
import { ProfileAvatar } from "./ProfileAvatar";
import type { DrawerGuest } from "./profileCashBalances";

export interface ProfileListProps {
  store: StoreRecord;
  profiles: readonly TeamProfile[];
  /** The cash in the drawer of each profile with an open shift. */
  cashBalances: ReadonlyMap<string, number>;
  /** What each profile has counted last, as a sentence. Missing where that isn't known. */
  lastCounts?: ReadonlyMap<string, string> | undefined;
  guests: readonly DrawerGuest[];
  getActions: (profile: TeamProfile) => ProfileActions | false;
}

/** The actions that are allowed for a profile. */
interface ProfileActions {
  onEdit?: () => void;
  onDelete?: () => void;
  /** Deletes the profile with everything that was sold, charged and requested under it. */
  onDeleteWithRecords?: () => void;
}

/** Lists the team, with the cash that each drawer should contain now, and what was counted in it last. */
export function ProfileList({ store, profiles, cashBalances, lastCounts, guests, getActions }: ProfileListProps) {
  const restaurantMode = isRestaurantModeEnabled(store);
  if (!profiles.length && !guests.length) {
    return (
      <EmptyPlace
        text={restaurantMode ? "Aún no hay accesos para el equipo del restaurante." : "Sin perfiles en esta tienda."}
      />
    );
  }
  return (
    <ul className="divide-y divide-line">
      {profiles.map((profile) => (
        <Person
          key={profile.id}
          profile={profile}
          name={getProfileDisplayName(profile)}
          job={restaurantMode ? getRestaurantProfileRoleLabel(profile) : getProfileRoleLabel(profile, store)}
          balance={cashBalances.get(profile.id)}
          lastCount={lastCounts?.get(profile.id)}
        >
          <ActionButtons {...getActions(profile)} name={profile.name} restaurantMode={restaurantMode} />
        </Person>
      ))}
      {guests.map((guest) => (
        <Person key={guest.id} profile={guest} name={guest.name} job={guest.job} balance={cashBalances.get(guest.id)} />
      ))}
    </ul>
  );
}

interface PersonProps {
  profile: ComponentProps<typeof ProfileAvatar>["profile"];
  name: string;
  job: string;
  balance: number | undefined;
  lastCount?: string | undefined;
  children?: ReactNode;
}

const Person = ({ profile, name, job, balance, lastCount, children }: PersonProps) => (
  <li className="flex flex-wrap items-center gap-x-3 gap-y-2 py-3 first:pt-0 last:pb-0">
    <ProfileAvatar profile={profile} />
    <div className="min-w-0 flex-1 basis-40">
      <p className="font-medium">{name}</p>
      <p className="text-muted text-small">{job}</p>
      {balance !== undefined && <p className="text-small tabular-nums">{`Saldo de caja: ${formatMoney(balance)}`}</p>}
      {lastCount && <p className="text-muted text-small tabular-nums">{lastCount}</p>}
    </div>
    {children}
  </li>
);

function ActionButtons({
  name,
  restaurantMode,
  onEdit,
  onDelete,
  onDeleteWithRecords,
}: ProfileActions & { name: string; restaurantMode: boolean }) {
  return (
    <div className="flex flex-wrap gap-2 empty:hidden">
      {onEdit && (
        <QuorviSecondaryButton aria-label={`Editar ${name}`} onClick={onEdit} icon={Pencil}>
          Editar
        </QuorviSecondaryButton>
      )}
      {onDelete && (
        <QuorviSecondaryButton aria-label={`Eliminar perfil ${name}`} onClick={onDelete} icon={Trash2}>
          {restaurantMode ? "Acceso" : "Perfil"}
        </QuorviSecondaryButton>
      )}
      {onDeleteWithRecords && (
        <QuorviSecondaryButton aria-label={`Borrar todo de ${name}`} onClick={onDeleteWithRecords} icon={Trash2}>
          Borrar todo
        </QuorviSecondaryButton>
      )}
    </div>
  );
}
