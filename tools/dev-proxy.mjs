// `npm run dev`: the client comes from the development server, what it asks for from the service.
// The outbox stays with the service: the development server lets other pages of this machine read along.
const target = `http://localhost:${process.env.SERVICE_PORT ?? 7400}`;

export default {
  '/api': { target },
  '/adminapi': { target },
  '/auditapi': { target },
  '/version.txt': { target },
  // What the kit for feature flags calls.
  '/sdk': { target },
  '/eval': { target },
  '/events': { target },
  '/?id_token=': { target, ws: true },
};
