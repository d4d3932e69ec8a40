import { buyerFollower } from "./buyerNotices";
import { profileFollower } from "./deviceAccess/followProfiles";
import type { Follower } from "./followWrites";
import { createNewsExchange } from "./mercadoLibre/exchangeNews";
import { linkedProductsFollower } from "./mercadoLibre/linkedProductsFollower";
import { lateOrderFollower } from "./mercadoLibre/sentLate";
import { orderFollowers } from "./orderFollowers";
import { dinerFollower } from "./restaurant/diners/storedDiners";
import { restaurantFollower } from "./restaurant/readiness";
import type { SecretBox } from "./secretBox";
import type { OutsideServices } from "./services/outsideServices";
import { kitchenFollower } from "./stock/kitchens";
import { productKeysFollower } from "./stock/productKeys";
import { stockEditFollower } from "./stock/stockHistory";
import { createNoticeDelivery } from "./whatsapp/deliverNotices";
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

interface Surroundings {
  services: Pick<Partial<OutsideServices>, "marketplace" | "whatsapp">;
  secrets: Pick<SecretBox, "open">;
  signal?: AbortSignal;
}

/** Followers that tell outside services what is new in the shops, for those services that are connected. */
export const listServiceFollowers = ({ services, secrets, signal }: Surroundings): Follower[] => {
  const { marketplace, whatsapp } = services;
  return [
    ...(marketplace ? [linkedProductsFollower, lateOrderFollower, ...createNewsExchange(marketplace)] : []),
    ...(whatsapp ? [createNoticeDelivery({ whatsapp, secrets, signal })] : []),
  ];
};
