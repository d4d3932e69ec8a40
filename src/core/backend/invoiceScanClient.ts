import {
  type CallableClient,
  type CallableClientSettings,
  createFailure,
  createFunctionCaller,
  createMethods,
} from "./callableClient";

/** Supplier invoices that were photographed: their files, what was read in them, and the purchases made of them. */
const UNREACHABLE = "No pudimos completar la operacion del Escaner Inteligente. Intenta de nuevo.";

const callableNames = {
  registerSource: "invoiceScanRegisterSource",
  listSources: "invoiceScanListSources",
  deleteSource: "invoiceScanDeleteSource",
  cloudOcrFallback: "invoiceScanCloudOcrFallback",
  applyConfirmed: "invoiceScanApplyConfirmed",
  listProductMatchKnowledge: "invoiceScanListProductMatchKnowledge",
  reverseMovement: "invoiceScanReverseMovement",
};

/** Whose invoices, at the head of every request. */
export interface InvoiceScanScope {
  storeId: string;
  accountOwnerUid: string;
  ownerUid: string;
  profileId: string;
}

interface KnownMethods {
  registerSource(source: object): Promise<{ sourceId?: string }>;
  listSources<Source>(
    page: InvoiceScanScope & { pageSize: number; cursor?: string },
  ): Promise<{ sources?: Source[]; nextCursor?: string }>;
}

export type InvoiceScanClient = CallableClient<keyof typeof callableNames, KnownMethods>;

export function createInvoiceScanClient(settings: CallableClientSettings): InvoiceScanClient {
  const call = createFunctionCaller(settings, {
    unreachable: UNREACHABLE,
    // A message that could name a credential is nothing for a screen.
    describeFailure: (failure) =>
      /secret|credential|authorization|card_token|access[\s_-]?token/i.test(failure.message)
        ? createFailure(UNREACHABLE, { cause: failure })
        : failure,
  });
  return createMethods(callableNames, call);
}
