import { buyerFollower } from "./buyerNotices";
import type { Database } from "./database";
import { profileFollower } from "./deviceAccess/followProfiles";
import type { Follower } from "./followWrites";
import { createNewsExchange } from "./mercadoLibre/exchangeNews";
import { linkedProductsFollower } from "./mercadoLibre/linkedProductsFollower";
import { lateOrderFollower } from "./mercadoLibre/sentLate";
import { orderFollowers } from "./orderFollowers";
import { dinerFollower } from "./restaurant/diners/storedDiners";
import { restaurantFollower } from "./restaurant/readiness";
import { createGuideDelivery } from "./shipping/queuedGuides";
import { kitchenFollower } from "./stock/kitchens";
import { productKeysFollower } from "./stock/productKeys";
import { stockEditFollower } from "./stock/stockHistory";
import { customerNoticeFollowers } from "./whatsapp/orderNotices";

/** All followers that run both in the local backend and on a Firebase project. */
export const followers: readonly Follower[] = [
  buyerFollower,
  ...orderFollowers,
  ...customerNoticeFollowers,
  profileFollower,
  restaurantFollower,
  dinerFollower,
  kitchenFollower,
  productKeysFollower,
  stockEditFollower,
];

/**
 * Followers that do what carriers and the marketplace would do by themselves. Only the local backend plays these
 * services; elsewhere no store is connected to any of them.
 */
export const listServiceFollowers = (database: Database, signal: AbortSignal): Follower[] => [
  createGuideDelivery(signal),
  linkedProductsFollower,
  lateOrderFollower,
  ...createNewsExchange(database, signal),
];
