import { lazy } from "react";
import type { AdminWindows } from "../../../../admin/adminSections";

/** What each section of the administration opens: it selects the shell's data and hands it on. */
export const adminWindows: AdminWindows = {
  security: lazy(() => import("./SecurityWindow")),
  profiles: lazy(() => import("./ProfilesWindow")),
  authorizations: lazy(() => import("./ApprovalsWindow")),
  authHistory: lazy(() => import("./ApprovalHistoryWindow")),
  cleanup: lazy(() => import("./StoresWindow")),
  recoveryBackup: lazy(() => import("./RecoveryWindow")),
};
