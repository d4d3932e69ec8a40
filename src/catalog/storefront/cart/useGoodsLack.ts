import { useCallback, useMemo, useState } from "react";
import type { GoodsLack } from "../checkout/checkoutRecords";
import type { StorefrontProduct } from "../storefrontProps";
import { takeAwayLack } from "./goodsLack";

interface LearnedLack extends GoodsLack {
  learnedAt: string;
}

/**
 * Returns the products without the stock that refused orders have shown to be gone, until the store publishes them
 * again. Once a restaurant's menu itself says that a dish is sold out, it also says when there is more.
 */
export function useGoodsLack(published: readonly StorefrontProduct[], publishedAt: string) {
  const [learned, setLearned] = useState<readonly LearnedLack[]>([]);
  const isTold = ({ productId }: GoodsLack) =>
    published.some(({ id, restaurantSoldOut }) => id === productId && restaurantSoldOut);
  if (learned.some(isTold)) setLearned(learned.filter((lack) => !isTold(lack)));
  const products = useMemo(
    () => learned.filter(({ learnedAt }) => learnedAt > publishedAt).reduce(takeAwayLack, published),
    [published, publishedAt, learned],
  );
  const learnLack = useCallback((lack: GoodsLack) => {
    setLearned((earlier) => [...earlier, { ...lack, learnedAt: new Date().toISOString() }]);
  }, []);
  return { products, learnLack };
}
