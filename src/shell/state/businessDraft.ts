import { create } from "zustand";
import type { LogoEditorSource } from "../../ui/images/LogoEditorModal";

/**
 * What somebody has typed about a new business. It outlasts its form, since another screen shows while there is no
 * connection.
 */
interface BusinessDraft {
  storeName: string;
  storeAddress: string;
  adminName: string;
  pin: string;
  countryCode: string;
  logo: ChosenLogo;
}

export interface ChosenLogo {
  /** The adjusted picture, ready to be stored; empty while there is none. */
  dataUrl: string;
  background: string;
  isBusy: boolean;
  /** The picture that is being adjusted. */
  editor: LogoEditorSource | null;
}

export const emptyBusinessDraft: BusinessDraft = {
  storeName: "",
  storeAddress: "",
  adminName: "",
  pin: "",
  countryCode: "CO",
  logo: { dataUrl: "", background: "black", isBusy: false, editor: null },
};

export const useBusinessDraft = create<BusinessDraft>(() => emptyBusinessDraft);
