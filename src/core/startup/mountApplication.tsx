import { type ComponentType, StrictMode } from "react";
import { createRoot, type Root } from "react-dom/client";
import type { DistributionPolicy } from "../native/distributionPolicy";
import { QuorviLanguageProvider } from "../preferences/QuorviLanguageProvider";
import { AppErrorBoundary } from "./AppErrorBoundary";
import { DistributionPolicyLoader } from "./DistributionPolicyLoader";

interface MountOptions {
  Page: ComponentType<{ distributionPolicy: DistributionPolicy }>;
  initialDistributionPolicy: DistributionPolicy;
  recoveryPath: string;
  requestSoftAppRefresh: (path: string) => unknown;
}

let pageRoot: Root | undefined;

/** The one place where the application is put into the page. */
export function mountApplication({
  Page,
  initialDistributionPolicy,
  recoveryPath,
  requestSoftAppRefresh,
}: MountOptions): void {
  pageRoot ??= createRoot(findRootElement(), { onCaughtError });
  pageRoot.render(
    <StrictMode>
      <QuorviLanguageProvider>
        <AppErrorBoundary recoveryPath={recoveryPath} onClearLocalData={() => requestSoftAppRefresh(recoveryPath)}>
          <DistributionPolicyLoader Page={Page} initialDistributionPolicy={initialDistributionPolicy} />
        </AppErrorBoundary>
      </QuorviLanguageProvider>
    </StrictMode>,
  );
}

/** The boundary reports what it caught: React's own error in the console would be recorded as a second failure. */
function onCaughtError(error: unknown): void {
  if (import.meta.env.DEV) console.info(error);
}

function findRootElement(): HTMLElement {
  const root = document.getElementById("root");
  if (!root) throw new Error("root-element-missing");
  return root;
}
