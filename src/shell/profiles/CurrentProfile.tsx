/*
 * Shows the profile in use with its photo, name and role, and offers to change its PIN or to lock
 * it. Locking acts at once, without a question. Changing the PIN opens a dialog that lives inside
 * this section and reports back only by closing.
 */
import { useState } from "react";
import { useQuorviLanguage } from "../../core/preferences/QuorviLanguageProvider";
import { getProfileDisplayName, type TeamProfile } from "../../core/rules/profiles";
import { QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { lockCurrentProfile } from "../actions/device";
import { ChangePinDialog } from "./ChangePinDialog";
import { ProfilePhotoPicker } from "./ProfilePhotoPicker";

/**
 * The role's label is shown as it comes, so the caller has to translate it. The store's mode is
 * merely passed on to the PIN dialog, which normalizes it.
 */
interface CurrentProfileProps {
  profile: TeamProfile;
  roleLabel: string;
  storeMode: unknown;
}

/** What people do for themselves with the profile that this device trusts. */
export function CurrentProfile({ profile, roleLabel, storeMode }: CurrentProfileProps) {
  const { translate } = useQuorviLanguage();
  // The dialog is mounted only while this is true, so each opening starts with an empty field and
  // nothing of an earlier, abandoned attempt.
  const [isChangingPin, setIsChangingPin] = useState(false);
  return (
    <section
      aria-label={translate("Perfil actual", "Current profile")}
      className="flex flex-wrap items-center gap-3 rounded-card border border-line bg-surface p-4"
    >
      <ProfilePhotoPicker profile={profile} />
      <div className="min-w-0 flex-1">
        <p className="font-semibold">{getProfileDisplayName(profile)}</p>
        <p className="text-muted text-small">{roleLabel}</p>
      </div>
      <div className="flex gap-2">
        <QuorviSecondaryButton onClick={() => setIsChangingPin(true)}>
          {translate("Cambiar PIN", "Change PIN")}
        </QuorviSecondaryButton>
        <QuorviSecondaryButton onClick={lockCurrentProfile}>
          {translate("Bloquear perfil", "Lock profile")}
        </QuorviSecondaryButton>
      </div>
      {isChangingPin && (
        <ChangePinDialog profile={profile} storeMode={storeMode} onClose={() => setIsChangingPin(false)} />
      )}
    </section>
  );
}
