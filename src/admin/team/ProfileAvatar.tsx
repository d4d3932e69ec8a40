import { getProfilePhoto, type TeamProfile } from "../../core/rules/profiles";
import { RoundPhoto } from "../../ui/images/RoundPhoto";
import { getProfileInitial } from "./teamProfile";

interface ProfileAvatarProps {
  profile: Pick<TeamProfile, "name" | "photo">;
  className?: string;
}

/** Shows the profile's photo, or the first letter of its name. */
export function ProfileAvatar({ profile, className = "size-10" }: ProfileAvatarProps) {
  return (
    <RoundPhoto photo={getProfilePhoto(profile)} className={`bg-ink font-bold text-app ${className}`}>
      {getProfileInitial(profile)}
    </RoundPhoto>
  );
}
