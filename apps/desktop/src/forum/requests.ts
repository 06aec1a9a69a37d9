import type { Subject } from '../requests/subject.ts'

export const forum = {
  requests: {
    'forum.login': (login, { services }) => services.forum.login(login),
    'forum.logout': (_, { services }) => services.forum.logout(),
    'forum.getAccount': (_, { services }) => services.forum.getAccount(),
    'forum.getBadges': (_, { services }) => services.forum.getBadgesState(),
    'forum.syncBadges': (_, { services }) => services.forum.syncBadges(),
    'forum.redeemBadge': (request, { services }) => services.forum.redeemBadge(request),
    'forum.equipBadges': (request, { services }) => services.forum.equipBadges(request),
  },
} satisfies Subject
