// The platform looks addresses up. This module is only asked whether it is there.
export {}
