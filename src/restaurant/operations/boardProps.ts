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
 * What the shell hands to the board. A list or a function that didn't change has to be the same one as before: else each card
 * is drawn anew.
 */
export interface OperationsBoardProps extends Partial<StateShown>, Partial<OperationActions> {
  /** Of any status. */
  orders?: readonly RestaurantOrder[];
  focusRequest?: OperationFocusRequest | null;
  /** It is in view: whoever opens the board later finds it as always. */
  onFocusShown?: () => void;
  onFocusUnavailable?: (request: OperationFocusRequest, details: { reason: FocusFailure }) => void;
  refreshing?: boolean;
  /** Something happened elsewhere that the orders don't show yet. */
  hasNews?: boolean;
  /** The order that is being changed. */
  updatingOrderId?: string;
  /** As it is shown. */
  lastUpdatedAt?: string;
  isOnline?: boolean;
  /** How its guests pay. Without it no card offers their account. */
  accounts?: Pick<AccountPanelProps, "actions" | "customers" | "registration" | "loyaltySettings" | "paymentSettings">;
  /** For who cooks or charges: what the menu is out of. */
  menuTool?: ReactNode;
  /** What the till needs besides the orders: its drawer, and what they come to. */
  tillTools?: ReactNode;
  /** Where its tables stand. Missing where the restaurant has no floor plan. */
  diningRooms?: readonly RestaurantDiningRoom[];
  /** Missing where it takes no reservations and has no waiting list. */
  guestDoor?: GuestDoor;
  /** How the restaurant prints, and how its guests learn that their order is ready. */
  deviceAdapters?: DeviceAdapters;
  /** Anything, while the orders come from the device's copy or wait for the cloud. */
  cacheState?: string;
}
