import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { getProfileDisplayName, getProfileRoleLabel, type TeamProfile } from "../../core/rules/profiles";
import type { RestaurantStore } from "../../core/rules/restaurantMode";
import { ProfileAvatar } from "./ProfileAvatar";

interface ProfileChooserProps {
  profiles: TeamProfile[];
  store: RestaurantStore | null;
  onChoose: (profile: TeamProfile) => unknown;
}

const ENGLISH_ROLES: Record<string, string> = { master: "Administrator", seller: "Salesperson", sales: "Cashier" };

export function ProfileChooser({ profiles, store, onChoose }: ProfileChooserProps) {
  const { translate } = useQuorviLanguage();
  return (
    <ul className="grid grid-cols-2 gap-2 sm:grid-cols-3">
      {profiles.map((profile) => (
        <li key={profile.id}>
          <button
            type="button"
            onClick={() => onChoose(profile)}
            className="flex w-full flex-col items-center gap-2 rounded-card border border-line bg-surface p-4 hover:border-ink focus-visible:border-ink"
          >
            <ProfileAvatar profile={profile} className="size-14 text-title" />
            <span className="w-full truncate font-semibold">{getProfileDisplayName(profile)}</span>
            <span className="text-muted text-small">
              {translate(getProfileRoleLabel(profile, store), ENGLISH_ROLES[profile.role] ?? "Team")}
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
}
