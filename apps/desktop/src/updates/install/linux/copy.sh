# Puts the client in SRC in the place of the one in DST, as the user or as root. New files grow beside the old ones, and
# renames do the rest: whenever this is killed, DST holds a client that starts, wholly old or wholly new.
set -euo pipefail
exec < /dev/null

refuse() {
  echo "$1" >&2
  exit 1
}

# A full disk would be told of for each of thousands of files, and the log is read from its end.
briefly() {
  "$@" 2>&1 | tail -n 3
}

# Also of an earlier run that was killed. One that was killed between its last renames has left no `resources`.
tidy_up() {
  [ -e resources ] || mv -T resources.old resources
  briefly rm -rf resources.old resources.new brondal2.new quorvelle2.new
}

end() {
  local status=$?
  [ -z "$HAS_BEGUN" ] || tidy_up || true
  # These would say that nobody allowed the copy to begin.
  case $status in 126 | 127) status=4 ;; esac
  exit "$status"
}

HAS_BEGUN=
trap end EXIT
trap 'exit 129' HUP
trap 'exit 130' INT
trap 'exit 143' TERM

echo "[copy] start uid=$EUID fix_ownership=$FIX_OWNERSHIP src=$SRC dst=$DST"

[ -d "$SRC" ] || refuse "Update source missing: $SRC"
[ -f "$SRC/resources/$APPLICATION" ] || refuse "Update source incomplete (resources/$APPLICATION missing): $SRC"
[ -d "$DST" ] || refuse "Install folder missing: $DST"
cd -P -- "$DST"
case $PWD in
  / | /opt | /usr | /usr/local | /usr/lib | /usr/lib64 | /usr/share | /usr/bin | /usr/local/lib | /usr/local/share | \
    /srv | /var | /var/opt | /etc | /home | /root | /tmp | /var/tmp)
    refuse "Refusing to update into the shared system directory $DST"
    ;;
esac
[ -f "resources/$APPLICATION" ] || [ -f "resources.old/$APPLICATION" ] ||
  refuse "Install folder does not look like Brondal 2 (resources/$APPLICATION missing): $DST"

# The copy of an update that was killed may still run. Some network folders cannot be locked.
exec 9< .
flock --conflict-exit-code 75 --wait 60 9 || [ $? != 75 ] || refuse "Another update still writes into $DST"

HAS_BEGUN=1
tidy_up

briefly cp -R --preserve=mode,timestamps,links -- "$SRC/resources" resources.new
cp --preserve=mode,timestamps -- "$SRC/brondal2" brondal2.new
briefly chmod -R u=rwX,go=rX resources.new
chmod 755 brondal2.new
if [ "$EUID" = 0 ]; then
  if [ "$FIX_OWNERSHIP" = 1 ]; then
    chown root:root .
    chmod go-w .
  fi
  briefly chown -R --reference=. resources.new brondal2.new
fi
# Launchers of the former name start it.
if [ -e quorvelle2 ] || [ -L quorvelle2 ]; then
  ln brondal2.new quorvelle2.new || cp --preserve=all brondal2.new quorvelle2.new
fi

compare_files() {
  (cd -- "$SRC/resources" && find . -type f -exec sha256sum {} +) | (cd ./resources.new && sha256sum --check --quiet)
}
briefly compare_files || exit 3
[ "$(sha256sum < "$SRC/brondal2")" = "$(sha256sum < brondal2.new)" ] || exit 3
echo "[verify] OK"
sync -f .

# Once the update script has gone, people may have opened the client again.
[ -d "/proc/$PPID" ] || refuse "The update script was ended."

# Any program starts any application.
[ ! -e quorvelle2.new ] || mv -fT quorvelle2.new quorvelle2
mv -fT brondal2.new brondal2
mv -T resources resources.old
mv -T resources.new resources

# Some packages have brought a second stamp.
[ ! -e app-info.json ] || cp --remove-destination resources/app-info.json app-info.json || true
[ "$EUID" != 0 ] || ! command -v restorecon > /dev/null || briefly restorecon -R . || true
echo "[copy] done"
