import { Caller } from '../accounts/caller';
import { requirePermission } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { Call, Endpoints } from '../core/endpoints';
import { requireVersion, tellVersion } from '../core/http';
import { notFound } from '../core/http-error';
import { tellPersons } from '../core/work';
import { removePicture, storeSentPicture } from '../people/pictures';
import { orgSettingsIn } from './org-fields';
import { changeOrg, orgById } from './orgs';

/** The orgs of a person, even those that their session isn't in, and the settings of an org. */
export function orgRoutes(on: Endpoints): void {
  on.get('/orgs', ({ context, caller, query }) =>
    orgIdsOf(context, caller, query['excludeConnectedOrgs'] === 'true').map((id) => orgById(context, id)),
  );
  on.get('/orgs/:id', ({ context, caller, params, reply }) => {
    if (!orgIdsOf(context, caller, false).includes(params.id)) {
      throw notFound('There is no such organization.');
    }
    const org = orgById(context, params.id);
    tellVersion(reply, org.rowVersion);
    return org;
  });
  on.put('/orgs/:orgId', (call) => {
    const { context, caller, body, reply } = call;
    requirePermission(context, caller, 'halvio.organization|update');
    requireVersion(reply, orgById(context, caller.orgId).rowVersion);
    changeOrg(context, caller.orgId, orgSettingsIn(body));
    tellVersion(reply, orgById(context, caller.orgId).rowVersion);
    tellOfOrg(call);
  });

  on.post('/orgs/:orgId/logo', (call) => {
    requirePermission(call.context, call.caller, 'halvio.organization|update');
    storeSentPicture(call, call.caller.orgId);
    tellOfOrg(call);
  });
  on.delete('/orgs/:orgId/logo', (call) => {
    requirePermission(call.context, call.caller, 'halvio.organization|update');
    removePicture(call.context.db, call.caller.orgId);
    tellOfOrg(call);
  });
}

function orgIdsOf({ db }: ServiceContext, { personId }: Caller, onlyOwn: boolean): string[] {
  return db
    .all<{ org_id: string }>(
      `SELECT org_id FROM users
       WHERE person_id = ? AND removed_at IS NULL AND is_registered AND (home_user_id IS NULL OR NOT ?)
       GROUP BY org_id ORDER BY min(rowid)`,
      personId,
      Number(onlyOwn),
    )
    .map(({ org_id }) => org_id);
}

/** Tells the members about a changed org. They see it in their list even while they are in another org. */
function tellOfOrg(call: Call): void {
  const { context, caller } = call;
  const persons = context.db.all<{ person_id: string }>(
    `SELECT person_id FROM users
     WHERE org_id = ? AND removed_at IS NULL AND is_registered AND person_id IS NOT NULL`,
    caller.orgId,
  );
  const personIds = persons.map(({ person_id }) => person_id);
  const { id: orgId, ...org } = orgById(context, caller.orgId);
  tellPersons(call, personIds, { ...org, orgId, type: 'OrgUpdated' });
}
