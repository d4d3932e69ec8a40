import { ProfileAvatar } from "../../admin/team/ProfileAvatar";
import { getProfileDisplayName, type TeamProfile } from "../../core/rules/profiles";

interface ProfileChooserProps {
  profiles: TeamProfile[];
  getRoleLabel: (profile: TeamProfile) => string;
  onChoose: (profile: TeamProfile) => unknown;
}

const { compare } = new Intl.Collator("es", { numeric: true });

/** The lists come in the order of their last changes. Whoever enters each morning finds their name where it was. */
const sortByName = (profiles: TeamProfile[]) =>
  profiles.toSorted((a, b) => compare(getProfileDisplayName(a), getProfileDisplayName(b)) || compare(a.id, b.id));

export function ProfileChooser({ profiles, getRoleLabel, onChoose }: ProfileChooserProps) {
  return (
    <ul className="flex flex-wrap justify-center gap-2">
      {sortByName(profiles).map((profile) => (
        <li key={profile.id} className="w-[calc((100%-0.5rem)/2)] sm:w-[calc((100%-1rem)/3)]">
          <button
            type="button"
            onClick={() => onChoose(profile)}
            className="flex w-full flex-col items-center gap-2 rounded-card border border-line bg-surface p-4 hover:border-ink focus-visible:border-ink"
          >
            <ProfileAvatar profile={profile} className="size-14 text-title" />
            <span className="w-full font-semibold">{getProfileDisplayName(profile)}</span>
            <span className="text-muted text-small">{getRoleLabel(profile)}</span>
          </button>
        </li>
      ))}
    </ul>
  );
}
