import { onRequest } from "firebase-functions/https";
import { ServiceError } from "../../backend/errors";
import { answerError, Exchange } from "../../backend/exchange";
import { listSiteServices } from "../../backend/site/siteServices";
import { connectedServices } from "../connectedServices";
import { functionOptions, openProject } from "../project";

/**
 * Serves what the hosting can't serve by itself: `scripts/site/hosting.ts` says which addresses lead here. It is
 * separate from `api`, so that buyers who look at pages keep no till waiting. And no calls come through the hosting,
 * behind whose address all callers would look like one. The memory is for feeds, which have all of a store's products
 * at once.
 */
export const site = onRequest(
  { ...functionOptions, invoker: "public", memory: "1GiB", concurrency: 40 },
  async (request, response) => {
    try {
      const { database, secrets, files, bucket } = openProject();
      const services = listSiteServices({
        change: (decide) => database.change(decide),
        readFile: files.readerOf(bucket),
        secrets,
        gateways: connectedServices.gateways,
        marketplace: connectedServices.marketplace,
      });
      // A store is known by its host, which the hosting passes on in a header of its own.
      const host = request.header("X-Forwarded-Host") ?? request.header("Host");
      const exchange = new Exchange(request, response, { origin: `https://${host}`, body: request.rawBody });
      const service = services.find(([path]) => path.test(exchange.path))?.[1];
      if (!service) throw new ServiceError("NOT_FOUND", `Nothing is served at ${exchange.path}.`);
      await service.handle(exchange);
    } catch (error) {
      answerError(response, error);
    }
  },
);
