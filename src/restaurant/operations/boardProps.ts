import type { ReactNode } from "react";
import type { AccountPanelProps } from "../account/RestaurantAccountPanel";
import type { DeviceAdapters } from "../devices/deviceAdapters";
import type { GuestDoor } from "../guestFlow/GuestsWindow";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import type { RestaurantDiningRoom } from "../settings/diningRooms";
import type {
  FocusFailure,
  OperationActions,
  OperationFocusRequest,
  RestaurantOperationsState,
} from "./operationsState";

type StateShown = Omit<RestaurantOperationsState, "nextCursor" | "operationSignalId">;

/**
 * What the shell passes to the board. An unchanged list or function has to stay the same object: otherwise every card
 * is drawn anew.
 */
export interface OperationsBoardProps extends Partial<StateShown>, Partial<OperationActions> {
  /** Orders in any state. */
  orders?: readonly RestaurantOrder[];
  focusRequest?: OperationFocusRequest | null;
  /** Called when the order is in view, so that whoever opens the board later finds it as usual. */
  onFocusShown?: () => void;
  onFocusUnavailable?: (request: OperationFocusRequest, details: { reason: FocusFailure }) => void;
  /** Says aloud what the board itself has noticed. */
  onNews?: (text: string) => void;
  refreshing?: boolean;
  /** Something happened elsewhere that the orders don't show yet. */
  hasNews?: boolean;
  /** The order that is being changed. */
  updatingOrderId?: string;
  /** The time as it is shown. */
  lastUpdatedAt?: string;
  isOnline?: boolean;
  /** What the guests' accounts need. Without it, no card offers them. */
  accounts?: Pick<
    AccountPanelProps,
    "actions" | "customers" | "registration" | "loyaltySettings" | "paymentSettings" | "discountLimit" | "waiverLimit"
  >;
  /** For people who cook or charge: marks dishes as sold out. */
  menuTool?: ReactNode;
  /** What the till needs besides the orders: its drawer, and the figures. */
  tillTools?: ReactNode;
  /** The dining rooms. Missing if the restaurant has no floor plan. */
  diningRooms?: readonly RestaurantDiningRoom[];
  /** Missing if the restaurant has neither reservations nor a waiting list. */
  guestDoor?: GuestDoor;
  /** How the restaurant prints, and how its guests learn that their order is ready. */
  deviceAdapters?: DeviceAdapters;
  /** Anything, while the orders come from the device's copy or wait for the cloud. */
  cacheState?: string;
}
