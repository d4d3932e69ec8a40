import { createStore, type StoreApi } from "zustand";
import type { FileSaveResult } from "../../core/native/nativeFileDownloads";
import type { Fields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import type { CustomerRecord } from "../../customers/customerRecord";
import type { AutoGuideRequest } from "../../pos/sale/pageRequests";
import type { RecordServices, TeamNotices, Workplace } from "../../sales/records/recordServices";
import type { OfficePickupState } from "../../shipping/quotes/officePickup";
import type { Envios99QuoteForm } from "../../shipping/quotes/quoteForm";
import type { Envios99QuoteResult } from "../../shipping/quotes/quoteOptions";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";
import { keepDismissedBanner, readDismissedBanner } from "./guides/dismissedBanner";

/** What sending orders with 99Envios needs of the application around the page. */
export interface ShippingShell {
  data: {
    orders: readonly StoreRow[];
    /** Sales of all the account's stores, voided ones too. */
    allSales: readonly StoreRow[];
    customers: readonly CustomerRecord[];
    /** An order for which the sale screen wants a guide at once. */
    autoShippingGuideRequest: AutoGuideRequest | null;
  };
  settings: Workplace & {
    /** Address that parcels leave from. */
    shippingOrigin: object | null;
    /** Whether it sends parcels in the store's country. Guides from before are still there where it doesn't. */
    hasEnvios99: boolean;
    /** Whether the store has an account of its own at 99Envios. */
    isEnvios99Connected: boolean;
    /** When the store's books were last closed. */
    financesClosedAt?: unknown;
    /** Whether the store's own accounts pay for guides, since 99Envios doesn't deduct them from what it collects. */
    paysForGuides?: boolean;
  };
  actions: Pick<
    RecordServices,
    "onCloudRecordsWritten" | "onRecordNeededInCloud" | "onRefreshRecords" | "onRemoteOperationalModulesChanged"
  > &
    Pick<TeamNotices, "onShippingNotification"> & {
      showNotification: ShowNotification;
      setConfirmDialog: (request: ConfirmRequest) => void;
      onEnvios99AccountConnected: (storeId: string, emailMasked: string) => void;
      /** Finds an order as the device has it now. Work goes on after somebody has left the page, which then tells nothing more. */
      findOrder: (id: string) => StoreRow | undefined;
      /** Shows what one of the cloud's functions has written: it has told the other devices itself. */
      onCloudRecordsReceived: (collection: "orders" | "sales", records: readonly StoreRow[]) => void;
      onAutoShippingGuideRequestHandled: () => void;
    };
}

/** The panel in which an order's parcel is quoted. */
export interface OrderShippingPanelState {
  /** The order. While the shipping is being added to what the buyer pays, it already contains that. */
  order: StoreRow;
  /** The order without that addition. */
  originalOrder: StoreRow | null;
  includeShippingCharge: boolean;
  form: Envios99QuoteForm;
  result: Envios99QuoteResult | null;
  quoteSnapshot: Fields | null;
  guideSnapshot: Fields | null;
  officePickupState: OfficePickupState;
  errorMessage: string;
  /** True if there is a guide: then nothing can be changed any more. */
  isGuideLocked: boolean;
}

/** A guide that somebody wants, until they have said what the carrier should know. */
export interface PendingGuideRequest {
  source: "draft" | "order";
  order: StoreRow;
  originalOrder?: StoreRow | null;
  includeShippingCharge?: boolean;
  form: Envios99QuoteForm;
  quoteSnapshot: Fields;
  /** The person has looked at 99Envios, and there is no guide: it may be asked for again. */
  confirmedNoGuideInProvider?: boolean;
}

/** An order whose guide couldn't be made or printed, and still waits. */
export interface SkippedGuide {
  orderNumber: string;
  /** What a person reads who asks for this guide alone. */
  reason: string;
}

export interface GuideBatchResult {
  savedFile: Partial<FileSaveResult>;
  /** Null if the file was saved before the application was opened. */
  blob: Blob | null;
  guideCount: number;
  /** The carriers are still making them. */
  queuedCount: number;
  /** How many guides couldn't be printed, and still wait. */
  skippedCount: number;
  skipped: readonly SkippedGuide[];
}

export interface ShippingDeskState {
  /** The person is on another page: the banner of what still runs here reaches nobody. */
  isPageLeft: boolean;
  panel: OrderShippingPanelState | null;
  /** A quote, a save or a guide request of the panel runs: it can't be closed, and starts nothing else. */
  isPanelBusy: boolean;

  pendingRequest: PendingGuideRequest | null;
  /** The text of the banner for the running request; empty without one. */
  guideRequestLabel: string;
  lastFailure: { orderId: string; message: string } | null;
  completionNotice: { key: string; message: string } | null;
  dismissedBannerKey: string;
  /** Keys of the finished guides of which somebody has heard. */
  announcedGuides: readonly string[];

  /** The order whose new guide can be printed: somebody is asked. */
  guideToPrint: StoreRow | null;
  /** Numbers of the guides that were printed here, whatever the list of orders says of them yet. */
  printedGuideNumbers: readonly string[];
  /**
   * The question before all waiting guides are printed. "missing" asks whether to make the missing ones too. After a
   * no, "ready" asks whether to print the others alone.
   */
  guideBatchQuestion: "" | "missing" | "ready";
  /** The guides that were just printed together. */
  guideBatchResult: GuideBatchResult | null;

  /** The view in the window over the page. */
  view: "" | "print" | "portal";
  portal: { address: string; mode: "portal" | "createAccount" };
  information: "" | "pickup" | "manifest";
  isOfflineNoticeOpen: boolean;
  isConnectAccountOpen: boolean;
}

const quietDesk: ShippingDeskState = {
  isPageLeft: false,
  panel: null,
  isPanelBusy: false,
  pendingRequest: null,
  guideRequestLabel: "",
  lastFailure: null,
  completionNotice: null,
  dismissedBannerKey: "",
  announcedGuides: [],
  guideToPrint: null,
  printedGuideNumbers: [],
  guideBatchQuestion: "",
  guideBatchResult: null,
  view: "",
  portal: { address: "", mode: "portal" },
  information: "",
  isOfflineNoticeOpen: false,
  isConnectAccountOpen: false,
};

/**
 * The place from which the page of orders sends parcels. Its actions read the state when they run. Each window shows
 * the part of the state that concerns it, and opens when another part of the desk sets that part.
 */
export interface ShippingDesk {
  state: StoreApi<ShippingDeskState>;
  shell: StoreApi<ShippingShell>;
}

export function createShippingDesk(shell: ShippingShell): ShippingDesk {
  const { activeStoreId } = shell.settings;
  const state = createStore(() => ({ ...quietDesk, dismissedBannerKey: readDismissedBanner(activeStoreId) }));
  state.subscribe(({ dismissedBannerKey }, before) => {
    if (dismissedBannerKey !== before.dismissedBannerKey) keepDismissedBanner(activeStoreId, dismissedBannerKey);
  });
  return { state, shell: createStore(() => shell) };
}
