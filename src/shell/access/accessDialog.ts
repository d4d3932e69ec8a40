import { create } from "zustand";

/**
 * What a member of the staff types to get access. It outlasts its screen, since another one shows while the cloud is
 * asked. After a refusal, everything stands there as it was typed.
 */
interface AccessDialog {
  isOpen: boolean;
  step: "code" | "name";
  code: string;
  requesterName: string;
  isRequesting: boolean;
  error: string;
  isScanRunning: boolean;
  /** Why the last scanned code didn't let the device in. */
  scanError: string;
}

const closedAccessDialog: AccessDialog = {
  isOpen: false,
  step: "code",
  code: "",
  requesterName: "",
  isRequesting: false,
  error: "",
  isScanRunning: false,
  scanError: "",
};

export const useAccessDialog = create<AccessDialog>(() => closedAccessDialog);

export const openAccessDialog = () => useAccessDialog.setState({ ...closedAccessDialog, isOpen: true });

export const closeAccessDialog = () => useAccessDialog.setState(closedAccessDialog);
