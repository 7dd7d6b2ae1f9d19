// `npm run dev`: the client comes from the development server, everything else from the service.
const target = `http://localhost:${process.env.PORT ?? 7400}`;

export default {
  '/api': { target },
  '/adminapi': { target },
  '/auditapi': { target },
  '/outbox': { target },
  '/version.txt': { target },
  // What the kit for feature flags calls.
  '/sdk': { target },
  '/eval': { target },
  '/events': { target },
  '/?id_token=': { target, ws: true },
};
