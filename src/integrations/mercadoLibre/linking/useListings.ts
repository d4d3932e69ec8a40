import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { MercadoLibreClient } from "../../../core/backend/mercadoLibreClient";
import type { MercadoLibreListing, MercadoLibrePaging } from "../../../core/backend/mercadoLibreRecords";
import { describeFailure } from "../../useOperations";
import type { ChannelPlace } from "../useChannelOperations";

const PAGE_LENGTH = 30;
const FIRST_PAGE: MercadoLibrePaging = { offset: 0, limit: PAGE_LENGTH, total: 0 };

interface ListingsSettings {
  client: Pick<MercadoLibreClient, "listSellerListings">;
  place: ChannelPlace;
  /** The status to filter by. Empty for all listings. */
  statusFilter: string;
}

/** Loads the seller's listings page by page. Answers to earlier requests are ignored. */
export function useListings({ client, place, statusFilter }: ListingsSettings) {
  const [page, setPage] = useState<MercadoLibreListing[]>([]);
  const [known, setKnown] = useState<KnownListings>(new Map());
  const [paging, setPaging] = useState(FIRST_PAGE);
  const [isLoading, setIsLoading] = useState(true);
  const [errorText, setErrorText] = useState("");
  const latestLoad = useRef(0);

  const load = async (offset: number) => {
    latestLoad.current++;
    const number = latestLoad.current;
    setIsLoading(true);
    setErrorText("");
    try {
      const answer = await client.listSellerListings({ ...place, offset, limit: PAGE_LENGTH, status: statusFilter });
      if (number !== latestLoad.current) return;
      const listings = readListings(answer, "Mercado Libre no devolvio una lista valida de publicaciones.");
      setPage(listings);
      remember(listings);
      setPaging(answer.paging ?? { offset, limit: PAGE_LENGTH, total: listings.length });
    } catch (error) {
      if (number !== latestLoad.current) return;
      setErrorText(describeFailure(error, LOAD_FAILED));
    }
    setIsLoading(false);
  };
  const remember = (listings: readonly MercadoLibreListing[]) =>
    setKnown((before) => new Map([...before, ...listings.map((listing) => [listing.id, listing] as const)]));

  const loadFirstPage = useEffectEvent(() => {
    setPage([]);
    setKnown(new Map());
    setPaging(FIRST_PAGE);
    void load(0);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each filter has pages of its own
  useEffect(() => {
    loadFirstPage();
    return () => void latestLoad.current++;
  }, [statusFilter]);

  /** Loads the page again after a change, because only it contains the current state of the changed listings. */
  const reload = (changedIds: readonly string[] = []) => {
    setKnown((before) => new Map([...before].filter(([id]) => !changedIds.includes(id))));
    void load(paging.offset);
  };

  return { page, known, paging, isLoading, errorText, load, reload, remember };
}

/** All listings that were loaded since the view was opened, by their ids. */
type KnownListings = ReadonlyMap<string, MercadoLibreListing>;

const LOAD_FAILED = "No fue posible cargar las publicaciones de Mercado Libre.";

export function readListings(
  answer: { ok?: boolean; listings?: MercadoLibreListing[] } | undefined,
  failure: string,
): MercadoLibreListing[] {
  if (answer?.ok !== true || !Array.isArray(answer.listings)) throw new Error(failure);
  return answer.listings;
}
