import { useEffect, useEffectEvent, useState } from "react";
import { hasSameContent } from "../../core/rules/fingerprint";
import type { StoreRow } from "../../core/rules/storeRow";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import { readSubject } from "./readSubject";
import { findRefusal, hasSubject } from "./requestSubject";

/** The record that a request is about, and why the request can't be approved. */
export interface RequestSubject {
  record: StoreRow | undefined;
  /** Empty when the request can be approved. */
  refusal: string;
}

export interface KnownSubjects {
  subjects: ReadonlyMap<string, RequestSubject>;
  /**
   * Rises with each change of what is shown. A press during such a change may have been meant for what was there
   * before.
   */
  version: number;
}

const UNREAD: RequestSubject = { record: undefined, refusal: "No se pudo consultar la tienda. Revisa la conexión." };

/**
 * A recent sale, or a correction of it, may still be on its way from its till. So it is read again, each time after a
 * longer pause.
 */
const FIRST_RETRY_MS = 2_000;

/** Returns the records by the ids of their requests. Those that are still being read are missing. */
export function useRequestSubjects(requests: readonly AuthorizationLog[]): KnownSubjects {
  const [known, setKnown] = useState<KnownSubjects>({ subjects: new Map(), version: 0 });
  const asked = requests.filter(hasSubject);
  const readAll = useEffectEvent(() => Promise.all(asked.map(readOne)));
  const askedIds = asked.map(({ id }) => id).join("|");
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isCurrent = askedIds !== "";
    let retryMs = FIRST_RETRY_MS;
    const read = async () => {
      const entries = await readAll();
      if (!isCurrent) return;
      setKnown((before) =>
        hasSameContent([...before.subjects], entries)
          ? before
          : { subjects: new Map(entries), version: before.version + 1 },
      );
      if (entries.every(([, { refusal }]) => !refusal)) return;
      timer = setTimeout(read, retryMs);
      retryMs *= 2;
    };
    if (isCurrent) void read();
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [askedIds]);
  return known;
}

async function readOne(request: AuthorizationLog): Promise<[id: string, RequestSubject]> {
  try {
    const record = await readSubject(request);
    return [request.id, { record, refusal: findRefusal(request, record) }];
  } catch (error) {
    console.warn("No se pudo leer de qué trata una solicitud:", error);
    return [request.id, UNREAD];
  }
}
