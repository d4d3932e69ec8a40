import { create } from "zustand";

/**
 * The last store whose record the cloud has sent since the start. That shows that it can be reached, while a network may be
 * there without it, and Android's web view reports one in any case.
 */
export const useAnsweredStore = create<string>(() => "");
