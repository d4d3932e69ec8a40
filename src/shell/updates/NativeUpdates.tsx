import { useEffect } from "react";
import { useSession } from "../state/session";
import { ApkUpdateSheet } from "./ApkUpdateSheet";
import { followNativeUpdates } from "./appUpdateWiring";
import { scheduleNativeUpdateAutoCheck } from "./automaticCheck";

/** Newer versions inside the Android shell, which never is without them. A browser does without this code. */
export default function NativeUpdates() {
  useEffect(followNativeUpdates, []);
  // Until the store is open, the line is needed for other things.
  const canCheck = useSession(
    ({ authLoading, isOnline, bootCacheMissing, localBootStatus }) =>
      !authLoading && isOnline && !bootCacheMissing && !["initial", "loading", "miss"].includes(localBootStatus.source),
  );
  useEffect(() => (canCheck ? scheduleNativeUpdateAutoCheck() : undefined), [canCheck]);
  return <ApkUpdateSheet />;
}
