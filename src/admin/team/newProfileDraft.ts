import { create } from "zustand";
import { generateShortId } from "../../core/rules/codes";
import type { ProfileDraft } from "./teamActions";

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

/**
 * Returns the draft of a new profile. It is kept when the window closes, since the person may only want to look
 * something up. The typed PIN isn't kept.
 */
export function useNewProfileDraft(storeId: string) {
  const { current } = useNewProfile();
  const profile = current?.storeId === storeId ? current : undefined;
  return {
    draft: profile?.draft ?? emptyDraft,
    /** The profile's id. Empty until something is typed. */
    id: profile?.id ?? "",
    change: (change: Partial<ProfileDraft>) =>
      useNewProfile.setState(({ current }) => {
        const { id, draft } = current?.storeId === storeId ? current : { id: generateShortId(), draft: emptyDraft };
        return { current: { storeId, id, draft: { ...draft, ...change } } };
      }),
    clear: () => useNewProfile.setState({ current: undefined }),
  };
}
