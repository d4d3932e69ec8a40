import { onRequest } from "firebase-functions/https";
import { ServiceError } from "../../backend/errors";
import { answerError, Exchange } from "../../backend/exchange";
import { listSiteServices } from "../../backend/site/siteServices";
import { connectedServices } from "../connectedServices";
import { functionOptions, openProject } from "../project";

/**
 * What the hosting can't serve by itself: `scripts/site/hosting.ts` says which addresses lead here. Apart from `api`, so that buyers who
 * look keep no till waiting, and no call comes by way of the hosting, behind whose address all callers would be one. A feed has all of a
 * store's products at once.
 */
export const site = onRequest({ ...functionOptions, memory: "1GiB", concurrency: 40 }, async (request, response) => {
  try {
    const { database, secrets, files, bucket } = openProject();
    const services = listSiteServices({
      change: (decide) => database.change(decide),
      readFile: files.readerOf(bucket),
      secrets,
      gateways: connectedServices.gateways,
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
});
