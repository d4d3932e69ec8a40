/*
 * Reports the release details as text: the web version bundled with the app, the installed APK
 * inside the Android shell, and the published APK. The two APK values start from what is known at
 * once, and each is replaced when its own lookup answers, in whichever order.
 */
import { useEffect, useState } from "react";
import { isQuorviNativeAndroid } from "../core/native/nativeBridge";
import { appReleaseInfo } from "../core/settings/buildInfo";
import { builtApk, describeInstalledApk, formatReleaseDate, readPublishedApk } from "./releaseLines";

/** Shows the installed version and the latest available one. Whoever helps by telephone asks for this first. */
export function ReleaseInfo() {
  const isInShell = isQuorviNativeAndroid();
  const [installed, setInstalled] = useState(isInShell ? "Consultando..." : "");
  const [published, setPublished] = useState(builtApk);
  useEffect(() => {
    const leaving = new AbortController();
    // Wraps a state setter so that an answer arriving after unmount is dropped. Only the published
    // lookup receives the signal, so the installed one may still finish after the abort.
    const ifStillOpen =
      <Answer,>(show: (answer: Answer) => void) =>
      (answer: Answer) =>
        leaving.signal.aborted || show(answer);
    void describeInstalledApk().then(ifStillOpen(setInstalled));
    void readPublishedApk(leaving.signal).then(ifStillOpen(setPublished));
    return () => leaving.abort();
  }, []);
  const { webVersion, webUpdatedAt } = appReleaseInfo;
  return (
    <div data-quorvi-admin-release-info="true" className="flex flex-col gap-1 text-caption text-muted">
      <p>{`Versión web update: ${webVersion || "Sin versión"} · ${formatReleaseDate(webUpdatedAt)}`}</p>
      {isInShell && <p>{`APK/Play instalada: ${installed}`}</p>}
      <p>{`APK publicada: ${published.version || "Sin versión"} · ${formatReleaseDate(published.updatedAt)}`}</p>
    </div>
  );
}
