import type { Subject } from '../application/subject.ts'
import { forumOf } from './service.ts'

export const forum = {
  requests: {
    'forum.login': (login, { application }) => forumOf(application).login(login),
    'forum.logout': (_, { application }) => forumOf(application).logout(),
    'forum.getAccount': (_, { application }) => forumOf(application).getAccount(),
    'forum.getBadges': (_, { application }) => forumOf(application).getBadgesState(),
    'forum.syncBadges': (_, { application }) => forumOf(application).syncBadges(),
    'forum.redeemBadge': (request, { application }) => forumOf(application).redeemBadge(request),
    'forum.equipBadges': (request, { application }) => forumOf(application).equipBadges(request),
  },
  started: (application) => forumOf(application).refresh(),
} satisfies Subject
