import { createContext } from "react";
import { type PremiumStorefrontTheme, resolvePremiumStorefrontTheme } from "../../store-design/storefrontTheme";

/**
 * How the open store looks, for what stands over its page: an opened product, the cart, the buyer's form. They are drawn by the
 * catalog, which knows no styles, in the store's own components.
 */
export const StoreLook = createContext<PremiumStorefrontTheme>(resolvePremiumStorefrontTheme());
