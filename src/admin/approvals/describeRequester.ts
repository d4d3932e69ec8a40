import type { TeamProfile } from "../../core/rules/profiles";
import { mayEdit } from "../team/profilePermissions";

interface RequesterView {
  editor: TeamProfile;
  /** The profiles of the store that this device knows. */
  team: TeamProfile[];
  /** True only on devices of the account's owner. Others may not know the whole team. */
  canWriteProfiles: boolean;
}

/**
 * Returns the current name of the person who asks, empty if this device doesn't know them, and why their PIN can't be
 * changed here. The reason is empty when it can.
 */
export function describeRequester(profileId: string, { editor, team, canWriteProfiles }: RequesterView) {
  const requester = team.find(({ id }) => id === profileId);
  return { name: requester?.name ?? "", pinRefusal: findPinRefusal() };

  function findPinRefusal(): string {
    if (!canWriteProfiles) return "El PIN se cambia en los dispositivos de la cuenta dueña de la tienda.";
    if (!requester) return "Este perfil ya no existe.";
    return mayEdit(editor, requester, team) ? "" : "Solo el dueño de la tienda puede cambiar este PIN.";
  }
}
