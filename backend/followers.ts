import { buyerFollower } from "./buyerNotices";
import type { Database } from "./database";
import { profileFollower } from "./deviceAccess/followProfiles";
import type { Follower } from "./followWrites";
import { createNewsExchange } from "./mercadoLibre/exchangeNews";
import { linkedProductsFollower } from "./mercadoLibre/linkedProductsFollower";
import { orderFollowers } from "./orderFollowers";
import { dinerFollower } from "./restaurant/diners/storedDiners";
import { restaurantFollower } from "./restaurant/readiness";
import { createGuideDelivery } from "./shipping/queuedGuides";
import { kitchenFollower } from "./stock/kitchens";
import { productKeysFollower } from "./stock/productKeys";
import { stockEditFollower } from "./stock/stockHistory";
import { createNoticeDelivery } from "./whatsapp/deliverNotices";
import { customerNoticeFollowers } from "./whatsapp/orderNotices";

/** All of them, wherever they run. */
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

/** What carriers, the marketplace and Meta do by themselves, where the local backend plays them. Elsewhere no store is connected to any. */
export const listServiceFollowers = (database: Database, signal: AbortSignal): Follower[] => [
  createGuideDelivery(signal),
  linkedProductsFollower,
  ...createNewsExchange(database, signal),
  createNoticeDelivery(database.secrets, signal),
];
