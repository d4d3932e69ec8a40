/*
 * Chooses what the person sees of the marketplace: a note that the service isn't connected, an
 * error with a retry, a loading screen, the card to connect an account, the linking view or the
 * status view. One channel from useMercadoLibreChannel holds the status and the actions, and is
 * passed down to these views. The panel itself only remembers whether linking is open and which
 * filter it uses.
 */
import { RefreshCw, Store } from "lucide-react";
import { useState } from "react";
import { describeMissingService } from "../../core/rules/outsideServices";
import { isServiceConnected } from "../../core/settings/connectedServices";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { LinkView } from "./linking/LinkView";
import { openMercadoLibreAuthorization } from "./openAuthorization";
import { StatusView } from "./StatusView";
import {
  type MercadoLibreChannel,
  type MercadoLibreChannelSettings,
  useMercadoLibreChannel,
} from "./useMercadoLibreChannel";

/**
 * Manages the store's seller account on Mercado Libre: which products are linked there, and whether their stock is kept
 * up to date.
 */
export default function MercadoLibreChannelPanel(settings: MercadoLibreChannelSettings) {
  // The hook lives in ServedPanel, so it doesn't run at all while the service isn't connected.
  // Calling it here behind a condition would break React's rules for hooks.
  if (isServiceConnected("marketplace")) return <ServedPanel {...settings} />;
  return <p className="px-4 py-8 text-center text-muted">{describeMissingService("marketplace")}</p>;
}

function ServedPanel(settings: MercadoLibreChannelSettings) {
  const channel = useMercadoLibreChannel(settings);
  const { status, loadState, errorText, load } = channel;
  const [isLinking, setIsLinking] = useState(false);
  // Kept here and not in LinkView, so that the filter is still set when the person closes the
  // linking view and opens it again.
  const [statusFilter, setStatusFilter] = useState("");
  // Must come before the check for a missing status, or a failed first reading would look like
  // endless loading. An errorText in another load state doesn't replace the page but appears below
  // it.
  if (loadState === "error") {
    return (
      <div role="alert" className="flex flex-col items-center gap-2 px-4 py-8 text-center">
        <p className="font-semibold">No fue posible comprobar la conexion.</p>
        <p className="text-muted">{errorText}</p>
        <QuorviSecondaryButton icon={RefreshCw} autoLoading={false} onClick={load} className="mt-2">
          Reintentar
        </QuorviSecondaryButton>
      </div>
    );
  }
  if (!status) return <ScreenLoading label="Comprobando conexion con Mercado Libre..." />;
  return (
    <>
      {status.connection.status !== "connected" ? (
        <ConnectCard channel={channel} />
      ) : isLinking ? (
        <LinkView
          channel={channel}
          statusFilter={statusFilter}
          onStatusFilter={setStatusFilter}
          onClose={() => setIsLinking(false)}
        />
      ) : (
        <StatusView channel={channel} status={status} onOpenListings={() => setIsLinking(true)} />
      )}
      {errorText && (
        <p role="alert" className="rounded-control bg-bad-ground p-3 text-bad">
          {errorText}
        </p>
      )}
    </>
  );
}

function ConnectCard({ channel: { client, place, run, busyKey, canChange } }: { channel: MercadoLibreChannel }) {
  const connect = () =>
    run("connect", async () => {
      const answer = await client.startConnection({ ...place });
      // Opening the page happens inside run, so a refused address is reported like any other
      // failure of this action.
      if (answer.authorizationUrl) await openMercadoLibreAuthorization(answer.authorizationUrl);
      // Handed back so that run receives the client's answer and not undefined.
      return answer;
    });
  return (
    <div className="flex flex-col items-center gap-3 rounded-card border border-line px-4 py-8 text-center">
      <Store size={28} strokeWidth={1.8} aria-hidden className="text-muted" />
      <h3 className="font-semibold text-title">Conecta tu cuenta vendedora</h3>
      <p className="max-w-prose text-muted">
        Quorvi consultara tus publicaciones y sincronizara inventario. No creara ni modificara titulos, fotos o precios.
      </p>
      <QuorviPrimaryButton disabled={!canChange} loading={busyKey === "connect"} onClick={connect}>
        Conectar Mercado Libre
      </QuorviPrimaryButton>
    </div>
  );
}
