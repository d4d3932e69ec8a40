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
  pageRoot ??= createRoot(findRootElement());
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

function findRootElement(): HTMLElement {
  const root = document.getElementById("root");
  if (!root) throw new Error("root-element-missing");
  return root;
}
