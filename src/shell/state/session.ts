import type { User } from "firebase/auth";
import { create } from "zustand";

interface Session {
  authUser: User | null;
  /** Until the cloud's service has said whether somebody is signed in. */
  authLoading: boolean;
}

export const useSession = create<Session>(() => ({ authUser: null, authLoading: true }));
