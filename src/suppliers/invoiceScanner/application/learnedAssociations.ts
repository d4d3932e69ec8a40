import type { LearnedProductAssociation } from "../matchProducts";
import type { InvoiceScannerPanelProps } from "../scannerPanel";
import { getScanScope } from "../scanRequests";

/**
 * Loads the products that were confirmed for the lines of earlier invoices. Without them, products are found by code
 * and name alone.
 */
export interface LearnedAssociations {
  load: () => Promise<readonly LearnedProductAssociation[]>;
  /** Called after an invoice was applied, since the cloud has learned more from it. */
  expire: () => void;
}

export function createLearnedAssociations(getShell: () => InvoiceScannerPanelProps): LearnedAssociations {
  let known: readonly LearnedProductAssociation[] = [];
  let isCurrent = false;
  let request: Promise<readonly LearnedProductAssociation[]> | undefined;

  async function ask() {
    const shell = getShell();
    try {
      const { associations } = await shell.backendClient.listProductMatchKnowledge<{
        associations?: LearnedProductAssociation[];
      }>(getScanScope(shell));
      known = associations ?? [];
      isCurrent = true;
    } catch {
      known = [];
    }
    request = undefined;
    return known;
  }

  return {
    async load() {
      const { isOnline, activeStoreId } = getShell();
      if (isCurrent || !isOnline || !activeStoreId) return known;
      request ??= ask();
      return request;
    },
    expire: () => {
      isCurrent = false;
    },
  };
}
