import { FastifyInstance, FastifyReply, HTTPMethods } from 'fastify';

import { Caller, requireCaller } from '../accounts/caller';
import { sightOf } from '../connections/sight';
import { ServiceContext } from './context';
import { created } from './http';
import { badRequest, found } from './http-error';
import { Work } from './work';

type ParameterOf<Path extends string> = Path extends `${string}:${infer Name}/${infer Rest}`
  ? Name | ParameterOf<Rest>
  : Path extends `${string}:${infer Name}`
    ? Name
    : never;

/** One request of a signed-in person. */
export interface Call<Parameter extends string = never> extends Work {
  readonly caller: Caller;
  readonly params: Readonly<Record<Parameter, string>>;
  readonly query: Readonly<Record<string, string | undefined>>;
  readonly body: unknown;
  /** For setting headers. The body is what the handler returns. */
  readonly reply: FastifyReply;
}

/** Leaves room for pictures, which are sent as text inside JSON. */
const LONGEST_BODY = 16 * 1024 * 1024;

type Handler<Path extends string> = (call: Call<ParameterOf<Path>>) => unknown;

/**
 * Creates routes below one path. Each handler runs in a transaction, so that a request changes everything or
 * nothing. The answer is what it returns; 204 if it returns nothing. A promise is awaited, but what follows
 * its first pause is outside of the transaction and may only read.
 */
export function endpoints(app: FastifyInstance, context: ServiceContext, base: string) {
  const route =
    (method: HTTPMethods, makesRecord = false) =>
    <const Path extends string>(paths: Path | readonly Path[], handler: Handler<Path>) => {
      for (const path of [paths].flat() as Path[]) {
        app.route({
          method,
          url: base + path,
          bodyLimit: LONGEST_BODY,
          // Strangers are refused before the service reads what they send.
          ...(method !== 'GET' && { onRequest: (request) => requireCaller(context.db, request) }),
          handler: async (request, reply) => {
            const caller = await requireCaller(context.db, request);
            const query = request.query as Call['query'];
            if (Object.values(query).some((value) => typeof value !== 'string')) {
              throw badRequest('A parameter is given twice.');
            }
            const call = {
              context,
              publish: (audience, event) => request.publish(audience, event),
              caller,
              params: request.params as Call<ParameterOf<Path>>['params'],
              query,
              body: request.body,
              reply,
            } satisfies Call<ParameterOf<Path>>;
            const answer = await context.db.transaction(() => handler(call));
            if (makesRecord) {
              return created(reply, String(answer));
            }
            return answer === undefined
              ? reply.code(204).send()
              : reply.send(found(sightOf(call).shown(answer)));
          },
        });
      }
    };
  return {
    get: route('GET'),
    post: route('POST'),
    put: route('PUT'),
    patch: route('PATCH'),
    delete: route('DELETE'),
    /** A POST that creates a record. Its handler returns the new id. */
    create: route('POST', true),
  };
}

export type Endpoints = ReturnType<typeof endpoints>;
