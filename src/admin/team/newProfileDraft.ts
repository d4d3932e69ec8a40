import { create } from "zustand";
import { generateShortId } from "../../core/rules/codes";
import type { ProfileDraft } from "./teamActions";

interface NewProfile {
  storeId: string;
  /** One until it succeeds: an answer that was lost makes no second profile. */
  id: string;
  draft: ProfileDraft;
}

const useNewProfile = create<{ current?: NewProfile }>(() => ({}));

const emptyDraft: ProfileDraft = { name: "", role: "sales", permissions: [], photo: "" };

/** Outlives the window, which somebody may only leave to look something up. What was typed as a PIN doesn't. */
export function useNewProfileDraft(storeId: string) {
  const { current } = useNewProfile();
  const profile = current?.storeId === storeId ? current : undefined;
  return {
    draft: profile?.draft ?? emptyDraft,
    /** Empty while nothing was typed. */
    id: profile?.id ?? "",
    change: (change: Partial<ProfileDraft>) =>
      useNewProfile.setState(({ current }) => {
        const { id, draft } = current?.storeId === storeId ? current : { id: generateShortId(), draft: emptyDraft };
        return { current: { storeId, id, draft: { ...draft, ...change } } };
      }),
    clear: () => useNewProfile.setState({ current: undefined }),
  };
}
