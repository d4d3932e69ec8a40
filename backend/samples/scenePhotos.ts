import { readFile } from "node:fs/promises";
import { join } from "node:path";
import { ServiceError } from "../errors";
import type { Service } from "../exchange";
import { SCENES_FOLDER } from "./drawing";
import { sceneNames } from "./scenes";

/**
 * The path of the cover photos of the sample online store, whose records hold addresses and not the pictures
 * themselves.
 */
export const SCENE_PHOTOS_PATH = "/sample-photos/";

export const scenePhotos: Service = {
  async handle({ path, response }) {
    const name = sceneNames.find((scene) => path === `${SCENE_PHOTOS_PATH}${scene}.webp`);
    if (!name) throw new ServiceError("NOT_FOUND", `There is no sample photo ${path}.`);
    const photo = await readFile(join(SCENES_FOLDER, `${name}.webp`));
    response.writeHead(200, { "Content-Type": "image/webp", "Cache-Control": "public, max-age=3600" }).end(photo);
  },
};
