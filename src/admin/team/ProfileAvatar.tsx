import { useState } from "react";
import { getProfilePhoto, type TeamProfile } from "../../core/rules/profiles";
import { getProfileInitial } from "./teamProfile";

interface ProfileAvatarProps {
  profile: Pick<TeamProfile, "name" | "photo">;
  className?: string;
}

/** The photo, or the first letter of the name. */
export function ProfileAvatar({ profile, className = "size-10" }: ProfileAvatarProps) {
  const photo = getProfilePhoto(profile);
  const [failedPhoto, setFailedPhoto] = useState("");
  return (
    <span
      className={`grid shrink-0 place-items-center overflow-hidden rounded-full bg-ink font-bold text-app ${className}`}
    >
      {photo && photo !== failedPhoto ? (
        <img src={photo} alt="" className="size-full object-cover" onError={() => setFailedPhoto(photo)} />
      ) : (
        getProfileInitial(profile)
      )}
    </span>
  );
}
