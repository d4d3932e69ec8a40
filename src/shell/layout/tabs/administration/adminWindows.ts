import type { AdminWindows } from "../../../../admin/adminSections";
import { lazyWindow } from "../../../../ui/modal/lazyWindow";

/** The windows of the administration. Each selects the shell's data and passes it on. */
export const adminWindows: AdminWindows = {
  security: lazyWindow(() => import("./SecurityWindow")),
  invoicePilot: lazyWindow(() => import("./InvoicePilotWindow")),
  profiles: lazyWindow(() => import("./ProfilesWindow")),
  marketplaces: lazyWindow(() => import("./SalesChannelsWindow")),
  authorizations: lazyWindow(() => import("./ApprovalsWindow")),
  authHistory: lazyWindow(() => import("./ApprovalHistoryWindow")),
  cleanup: lazyWindow(() => import("./StoresWindow")),
  recoveryBackup: lazyWindow(() => import("./RecoveryWindow")),
};
