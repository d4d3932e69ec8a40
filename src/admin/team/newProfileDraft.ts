import { create } from "zustand";
import { generateShortId } from "../../core/rules/codes";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import { changeJob, listSelectablePermissions } from "./profilePermissions";
import type { ProfileDraft, TeamServices } from "./teamActions";

interface NewProfile {
  storeId: string;
  /**
   * The id stays the same until the profile is created. So a second attempt after a lost answer doesn't create another
   * profile.
   */
  id: string;
  draft: ProfileDraft;
}

const useNewProfile = create<{ current?: NewProfile }>(() => ({}));

const emptyDraft: ProfileDraft = { name: "", role: "sales", permissions: [], photo: "" };

/** In a restaurant the form begins with "Caja" chosen, so it also begins with what that job may do. */
function beginDraft({ store, editor }: Pick<TeamServices, "store" | "editor">): ProfileDraft {
  if (!isRestaurantModeEnabled(store)) return emptyDraft;
  return { ...emptyDraft, ...changeJob(emptyDraft, "cashier", listSelectablePermissions(editor, store)) };
}

/**
 * Returns the draft of a new profile. It is kept when the window closes, since the person may only want to look
 * something up. The typed PIN isn't kept.
 */
export function useNewProfileDraft(services: Pick<TeamServices, "store" | "editor">) {
  const { current } = useNewProfile();
  const storeId = services.store.id;
  const profile = current?.storeId === storeId ? current : undefined;
  return {
    draft: profile?.draft ?? beginDraft(services),
    /** The profile's id. Empty until something is typed. */
    id: profile?.id ?? "",
    change: (change: Partial<ProfileDraft>) =>
      useNewProfile.setState(({ current }) => {
        const isBegun = current?.storeId === storeId;
        const { id, draft } = isBegun ? current : { id: generateShortId(), draft: beginDraft(services) };
        return { current: { storeId, id, draft: { ...draft, ...change } } };
      }),
    clear: () => useNewProfile.setState({ current: undefined }),
  };
}
